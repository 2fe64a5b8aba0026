import { createSnapshot } from '#core/data/snapshot.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { type ContextRole, isActingRole } from '#core/identity/scope.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { createConnectionRequests } from '#features/network/connections/connectionRequests.controller.ts';
import { createEphemeralCreator, type CreatorOptions } from '../adapter/creator.controller.ts';
import { createEphemeralUiServices } from '../adapter/uiServices.controller.ts';
import type {
  AuthorOverlay,
  EphemeralRuntime,
  EphemeralScreens,
} from './ephemeralRuntime.records.ts';
import { createMediaSigner } from './mediaSigner.controller.ts';

interface RuntimeOptions {
  services: Pick<EphemeralRuntime, 'networkService' | 'notificationService'> &
    Partial<Pick<CreatorOptions, 'storyService' | 'reelService'>>;
  accountId: string;
  context: ProfileTarget;
  role?: ContextRole | null;
  /** Names the sign-in and the context. */
  actingKey: string;
  foreground?: boolean;
  localImages?: LocalImageCache | null;
  screens?: EphemeralScreens | null;
}

function createContent(options: CreatorOptions, localImages: LocalImageCache | null) {
  const { storyService, reelService } = options;
  const creator = createEphemeralCreator(options);
  return {
    storyService,
    reelService,
    creator,
    localImages,
    signer: createMediaSigner(options, localImages),
    ...createEphemeralUiServices({ ...options, creator }),
  };
}

/** A runtime over a backend that has stories and Reels. */
export type ContentRuntime = EphemeralRuntime & ReturnType<typeof createContent>;

export const hasContent = (runtime: object | null): runtime is ContentRuntime =>
  runtime !== null && 'creator' in runtime;

type ActingRuntime = Omit<EphemeralRuntime, 'foreground' | 'mediaEnabled' | 'mediaEpoch'>;

let runtimes = 0;

/** The runtime, and what only its provider may do with it. */
export function createEphemeralRuntime(options: RuntimeOptions) {
  const { accountId, role, actingKey, localImages = null, screens } = options;
  const { context_type, context_id } = options.context;
  const { networkService, notificationService, storyService, reelService } = options.services;
  const binding = { accountId, scope: { context_type, context_id, role, isReady: true as const } };
  let isForeground = options.foreground ?? true;
  const content =
    storyService &&
    reelService &&
    createContent(
      { storyService, reelService, binding, isCurrent: () => isForeground },
      localImages,
    );
  runtimes += 1;
  const shared = {
    ...content,
    // Whoever comes back to a context finds nothing that was read before they left it.
    lifetimeKey: JSON.stringify([actingKey, runtimes]),
    networkService,
    notificationService,
    connectionRequests: createConnectionRequests(networkService, actingOf(binding)),
    overlay: createSnapshot<AuthorOverlay>({ owner: null, view: null }),
    media: content && screens ? { ...screens, reelUiService: content.reelUiService } : null,
  };
  /** A colleague may change the role while something is being filmed or sent. */
  function actingWith(now: typeof role): ActingRuntime {
    const mayCreate = context_type === 'worker' ? now === 'owner' : isActingRole(now);
    return {
      ...shared,
      binding: { accountId, scope: { ...binding.scope, role: now } },
      canCreate: Boolean(content) && mayCreate,
    };
  }
  return Object.freeze({
    runtime: actingWith(role),
    actingWith,
    /** In the background every operation on stories and Reels fails; pending commands are kept. */
    setForeground(foreground: boolean) {
      isForeground = foreground;
      if (!foreground) content?.signer.clear();
    },
    dispose() {
      isForeground = false;
      content?.creator.dispose();
      content?.clear();
    },
  });
}
