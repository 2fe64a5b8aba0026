/*
 * Reads a company's public profile for one viewer and keeps it current through hint channels. The
 * reader gets an identity, a read function and the channels; its data then feeds the saved
 * presentation, and both go out as one resource with `readAgain` added. Anonymous viewers use a
 * separate call and get no channels.
 */
import { codeError } from '#core/data/errors.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { actingOf, asViewer } from '#core/identity/actingScope.ts';
import { profilePath } from '#core/routing/paths.ts';
import { useProfilePresentationSnapshot } from '#features/profile/cached/useProfilePresentationSnapshot.ts';
import { useProfileReader } from '#features/profile/page/useProfileReader.ts';
import { type CompanyProfileRuntime, isOwnCompany, viewerKey } from './runtime.records.ts';

/** The company as this viewer may see it, kept current while the page is open. */
export function useCompanyPublicProfileResource(runtime: CompanyProfileRuntime) {
  const reader = useProfileReader({
    identity: viewerKey(runtime),
    foreground: runtime.foreground !== false,
    isInteractive: runtime.isInteractive,
    // `assertCurrent` comes from the reader and travels down to the signed-in call; the anonymous
    // call goes without it.
    read: (assertCurrent) => readProfile(runtime, assertCurrent),
    channels: companyChannels(runtime),
  });
  // Enabled just for a company previewing its own page, so visitors neither see nor fill it. A
  // failed reading retires the copy only if the error counts as a refusal.
  const cachedPresentation = useProfilePresentationSnapshot({
    cache: runtime.presentationCache,
    kind: 'company',
    targetId: runtime.target.context_id,
    domain: 'profile-preview-owner',
    enabled: !runtime.anonymous && runtime.publicPreview === true && isOwnCompany(runtime),
    source: reader.data,
    retired: reader.phase === 'error' && isRefusedRead(reader.error),
  });
  // A reading outside the reader: its check does nothing, and the answer goes to the caller alone,
  // leaving `data` as it is.
  const readAgain = () => readProfile(runtime, () => {});
  return { ...reader, readAgain, cachedPresentation };
}

export type CompanyProfileResource = ReturnType<typeof useCompanyPublicProfileResource>;

const isCompany = ({ target }: CompanyProfileRuntime) =>
  target.context_type === 'company' && profilePath(target) !== null;

async function readProfile(runtime: CompanyProfileRuntime, assertCurrent: () => void) {
  const { profileService, target } = runtime;
  // Thrown inside an async function, so callers get a rejected promise, before any service is
  // called.
  if (!isCompany(runtime)) throw codeError('INVALID_COMPANY_CONTEXT');
  if (runtime.anonymous) return profileService.getAnonymousProfile(target);
  return profileService.getPublicProfile(
    {
      ...target,
      ...asViewer(actingOf(runtime)),
      ...(runtime.publicPreview && { public_preview: true }),
    },
    { assertCurrent },
  );
}

export function companyChannels(runtime: CompanyProfileRuntime): Hints[] {
  const { publicContentService: content, notificationService: notifications } = runtime;
  // The same target test as in `readProfile`: what can't be read is not listened to either.
  if (runtime.anonymous || !content || !isCompany(runtime)) return [];
  const viewer = actingOf(runtime);
  const company = {
    target_context_type: 'company',
    target_context_id: runtime.target.context_id,
    public_preview: runtime.publicPreview,
  } as const;
  // `watch` is spread last and wins over viewer and company fields of the same name. The second
  // channel yields undefined when there is no notification service.
  return [
    (onHint, watch) =>
      content.subscribePublicProfileEvents(onHint, { ...viewer, ...company, ...watch }),
    // Answers to connection requests come this way.
    (onHint, watch) => notifications?.subscribeNotificationEvents(onHint, { ...viewer, ...watch }),
  ];
}
