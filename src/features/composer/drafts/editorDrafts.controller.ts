import { isUuidString } from '#core/data/guards.ts';
import { createListeners } from '#core/data/listeners.ts';
import { type Audience, isAudience } from '../workflow/postWorkflow.records.ts';
import type { PostDraftPhase } from './draftPhase.records.ts';
import { createPostDraftSessions } from './draftSessions.controller.ts';
import type { DraftDependencies } from './heldDraft.controller.ts';
import { draftOwnerKey } from './postDraft.records.ts';

/** The one published post that the edit screens show. Compared by identity. */
export interface PostEditTarget {
  readonly postId: string;
  /** Absent for a full edit. */
  readonly intent?: 'audience';
  /** Picked on the card already. */
  readonly audience?: Audience | null;
  /** Closed, while its unconfirmed attempt stays in the edit session. */
  readonly hidden?: boolean;
  readonly resuming?: boolean;
  /** How often the post had to be verified again, and the status that asked for it last. */
  readonly verification?: number;
  readonly verificationStatus?: number;
}

const contextOf = ({ scope }: PostDraftPhase) => scope && draftOwnerKey(scope);

const isOtherOwner = (before: PostDraftPhase, now: PostDraftPhase) =>
  before.accountId !== now.accountId ||
  before.continuity !== now.continuity ||
  before.workflow !== now.workflow ||
  (now.phase === 'ready' && contextOf(before) !== contextOf(now));

/** Says which published post is being edited. The draft itself lives in the `edit` session. */
export function createPostEditorDrafts(tools: DraftDependencies) {
  const company = createPostDraftSessions({ ...tools, surface: 'company-create' });
  const edit = createPostDraftSessions({ ...tools, operation: 'update' });
  const listeners = createListeners<void>('post editor');
  let target: PostEditTarget | null = null;
  let observed: PostDraftPhase | null = null;
  let lastReady: PostDraftPhase | null = null;

  const isReady = () =>
    observed?.phase === 'ready' &&
    [company, edit].every((session) => session.getStatus().phase === 'ready') &&
    observed.continuity?.isCurrent(observed.generation) === true;

  const isInteractive = () =>
    isReady() &&
    tools.isForeground() &&
    observed?.continuity?.isInteractive?.(observed.generation) !== false;

  function show(next: PostEditTarget | null): true {
    target = next && Object.freeze(next);
    listeners.tell();
    return true;
  }

  function startAfresh(next: PostEditTarget | null): true {
    edit.clear();
    edit.observe(observed!);
    return show(next);
  }

  /** An unconfirmed change of audience comes before any other edit. */
  function resumeHidden(): void {
    if (target?.hidden) show({ ...target, hidden: false, resuming: true });
  }

  return Object.freeze({
    company,
    edit,
    subscribe: listeners.subscribe,
    getSnapshot: () => (isReady() && !target?.hidden ? target : null),

    observe(seen: PostDraftPhase): void {
      const { phase, continuity, accountId, workflow } = seen;
      const isGone = phase === 'retired' || !continuity || !accountId || !workflow;
      if (isGone || (lastReady && isOtherOwner(lastReady, seen))) target = null;
      observed = seen;
      company.observe(seen);
      edit.observe(seen);
      if (isGone) lastReady = null;
      else if (phase === 'ready') lastReady = seen;
      listeners.tell();
    },

    openEdit(postId: string): boolean {
      if (!isInteractive() || !isUuidString(postId)) return false;
      if (target?.intent !== 'audience')
        return target?.postId === postId || startAfresh({ postId });
      resumeHidden();
      return false;
    },

    openAudience(postId: string, audience: Audience | null = null): boolean {
      const isValid = isUuidString(postId) && (audience === null || isAudience(audience));
      if (!isInteractive() || !isValid) return false;
      if (!target) return startAfresh({ postId, intent: 'audience', audience });
      resumeHidden();
      return (
        target.intent === 'audience' && target.postId === postId && target.audience === audience
      );
    },

    reverifyEdit(seen: PostEditTarget, status?: number): boolean {
      if (!isInteractive() || seen !== target || seen.intent !== 'audience') return false;
      const verification = (seen.verification ?? 0) + 1;
      return show({ ...seen, verification, verificationStatus: status });
    },

    /** Behind a hidden page too, where a save may just have ended. */
    closeEdit(seen: PostEditTarget, { preserveDraft = false } = {}): boolean {
      if (seen !== target) return false;
      const hasDraft = seen.intent === 'audience' && edit.getSelection()?.postId === seen.postId;
      return preserveDraft && hasDraft ? show({ ...seen, hidden: true }) : startAfresh(null);
    },

    /** The person has no use for it any more. */
    discardEdit(seen: PostEditTarget): void {
      if (seen !== target) return;
      edit.forgetEdits();
      startAfresh(null);
    },

    clear(): void {
      observed = null;
      lastReady = null;
      target = null;
      company.clear();
      edit.clear();
      listeners.tell();
    },
  });
}

export type PostEditorDrafts = ReturnType<typeof createPostEditorDrafts>;
