import { useEffect, useEffectEvent, useReducer, useState } from 'react';
import { assertWhile } from '#core/data/currency.ts';
import { codeError, errorCode } from '#core/data/errors.ts';
import { afterPaint } from '#core/page/motion.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { ProfileImageRequest } from '#features/profile/images/profileImages.records.ts';
import { useStartCopy } from '../presentation/useStartCopy.ts';
import {
  type IdentityImageRead,
  type IdentityImageService,
  identityImageRequest,
  identityImageResource,
  profileImageUrlOf,
  toProfileImageReply,
} from './identityImage.records.ts';

export interface IdentityImage {
  url: string | null;
  /**
   * `inactive`: may not be read, or its screen is not active; `empty`: the identity has none;
   * `retired`: the viewer, the account or the screen went away meanwhile.
   */
  status: 'inactive' | 'empty' | 'pending' | 'ready' | 'error' | 'retired';
}

export interface IdentityImageOptions
  extends Partial<Omit<IdentityImageRead, 'contextId' | 'assetId'>> {
  contextId?: string | null;
  assetId?: string | null;
  /** The public address that old records without an asset have. */
  legacyUrl?: string | null;
  enabled?: boolean;
  /** Whether the screen that shows the picture is active. */
  active?: boolean;
  isActive?: () => boolean;
  service?: IdentityImageService | null;
  /** Reads as the profile's owner does, also what visitors may not see. */
  owner?: boolean;
  /** Changes when the owner replaced something: the picture is then read anew. */
  ownerRevision?: string | number | null;
}

interface Outcome extends IdentityImage {
  /** Of what was asked for; an answer to another question is never shown. */
  lifetime: object;
  /** Since when the screen was active and the network there: a failure is tried again later. */
  turn: object;
}

/** The picture of a profile as its viewer may see it. */
export function useIdentityImage(options: IdentityImageOptions): IdentityImage {
  const { contextType = 'worker', contextId, assetId, accountId, viewMode, service } = options;
  const { enabled = true, active = true, isActive = () => true, owner = false } = options;
  const isAnonymous = viewMode === 'anonymous_visitor';
  const isOwn = options.viewerContextType === contextType && options.viewerContextId === contextId;
  const isOwner = accountId && isOwn && viewMode === 'owner' && service?.resolveProfileMedia;
  const mayRead = Boolean(enabled && contextId && (isOwner || !owner));
  const request =
    contextId && assetId
      ? identityImageRequest({ ...options, contextType, contextId, assetId })
      : null;
  const lifetime = useForParts(
    [JSON.stringify([request, viewMode, mayRead, owner, options.ownerRevision]), service],
    () => ({}),
  );
  // What `peek` borrows may arrive a moment after the first render.
  useStartCopy();
  const [attempt, tryAgain] = useReducer((count: number) => count + 1, 0);
  const turn = useForParts([lifetime, active, attempt], () => ({}));
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const isAnswer = outcome?.lifetime === lifetime && (outcome.url || outcome.turn === turn);
  const known = isAnswer ? outcome : null;
  const hasFailed = known?.status === 'error';
  useNetworkBack(hasFailed, tryAgain);

  const begin = useEffectEvent((turn: object, isAlive: () => boolean) => {
    if (known?.url || !mayRead || !request || !active || !(accountId || isAnonymous)) return;
    const isCurrent = () => isAlive() && isActive();
    const read = async () => {
      if (!isCurrent()) return;
      const found = await readImage({ request, isAnonymous, owner, service }, isCurrent);
      if (isCurrent()) setOutcome({ ...found, lifetime, turn });
    };
    // The page that the picture belongs to is drawn first.
    void afterPaint().then(read);
  });
  useEffect(() => {
    let alive = true;
    begin(turn, () => alive);
    return () => {
      alive = false;
    };
  }, [turn]);

  const isShown = active && isActive();
  if (!mayRead) return { url: null, status: 'inactive' };
  if (!request) {
    const { legacyUrl } = options;
    const isShowable = !owner && legacyUrl && /^https?:\/\//i.test(legacyUrl);
    return isShowable ? { url: legacyUrl, status: 'ready' } : { url: null, status: 'empty' };
  }
  const url = known ? known.url : peek();
  if (!isShown) return { url, status: 'inactive' };
  return url ? { url, status: 'ready' } : { url, status: known?.status ?? 'pending' };

  function peek(): string | null {
    if (isAnonymous || !request) return null;
    const { localImages } = service ?? {};
    const resource = identityImageResource(request);
    const local = isOwn ? localImages?.peekImage(resource) : null;
    if (local) return local.url;
    const granted = owner ? null : profileImageUrlOf(service?.peekProfileImageUrl?.(request));
    return granted ?? localImages?.borrowImage(resource)?.url ?? null;
  }
}

interface Reading {
  request: ProfileImageRequest;
  isAnonymous: boolean;
  owner: boolean;
  service: IdentityImageService | null | undefined;
}

async function readImage(reading: Reading, isCurrent: () => boolean): Promise<IdentityImage> {
  try {
    const url = profileImageUrlOf(await ask(reading, isCurrent));
    return url ? { url, status: 'ready' } : { url, status: 'error' };
  } catch (error) {
    const { name, message } = error as Error;
    const hasLeft = /RETIRED|ACCOUNT_CHANGED/.test(errorCode(error) ?? message);
    return { url: null, status: name === 'AbortError' || hasLeft ? 'retired' : 'error' };
  }
}

async function ask(
  { request, isAnonymous, owner, service }: Reading,
  isCurrent: () => boolean,
): Promise<unknown> {
  if (!service) throw codeError('IMAGE_SERVICE_REQUIRED');
  const { context_type, context_id, id, expected_account_id } = request;
  const target = { context_type, context_id, id };
  if (isAnonymous) return service.getAnonymousProfileImageUrl!(target);
  const authorize = () =>
    owner
      ? service.resolveProfileMedia!({ ...target, expected_account_id })
      : service.getProfileImageUrl!(request);
  if (service.localImages && (owner || !service.localImageReadsHandled)) {
    return toProfileImageReply(
      await service.localImages.resolveAuthorized({
        resource: identityImageResource(target),
        expectedAccountId: expected_account_id,
        assertCurrent: assertWhile(isCurrent, 'PROFILE_IMAGE_READER_RETIRED'),
        authorize,
      }),
    );
  }
  if (!owner) return authorize();
  const { url, mimeType } = await service.resolveProfileMedia!({ ...target, expected_account_id });
  return String(mimeType).startsWith('image/') && { success: true, signed_url: url };
}
