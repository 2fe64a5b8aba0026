/*
 * Holds at most one draft for one signed-in owner, and at most one current binding to it.
 * `observe` takes in reports on session and context and settles owner and phase; `bind` then
 * serves a screen only while the phase is `ready` and its claim equals the owner's. The draft
 * outlives its binding and a `checking` phase, but not a change of account, session or context.
 * Changes of phase go through `enter`, whose rising epoch tells subscribers to look again.
 */
import { isCount } from '#core/data/guards.ts';
import { createListeners } from '#core/data/listeners.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import type { SessionContinuity } from '#core/identity/auth.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { type Audience, isAudience, type PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { createDraftBinding, type PostDraftBinding } from './draftBinding.controller.ts';
import { type PostDraftOriginal, toPostDraftOriginal } from './draftOriginal.records.ts';
import type { PostDraftPhase } from './draftPhase.records.ts';
import {
  applyAudienceDefault,
  type DraftSelection,
  editedContent,
  newDraft,
  type PostDraftStatus,
} from './draftState.records.ts';
import { inspectStoredDraft } from './draftStorage.controller.ts';
import { sameDraftValue } from './draftValues.records.ts';
import { type DraftDependencies, type HeldDraft, holdDraft } from './heldDraft.controller.ts';
import { canAuthorPosts, draftOwnerKey } from './postDraft.records.ts';

type Claim = Omit<PostDraftPhase, 'phase'>;
type Kind = Partial<Pick<DraftSelection, 'operation' | 'surface'>>;

interface Owner extends Claim {
  accountId: string;
  continuity: SessionContinuity;
  scope: ActiveContext;
  workflow: PostWorkflow;
}

interface PostDraftBindRequest extends Claim, Kind {
  audienceDefault?: Audience;
  /** The post to edit, as the backend gave it. */
  original?: PostRecord | null;
  postId?: string | null;
  audienceOnly?: boolean;
}

const phases = ['ready', 'checking', 'retired'];
const contextOf = ({ scope }: Claim) => (scope ? draftOwnerKey(scope) : null);

/**
 * `workflow` arrives as unknown, so the presence of `create` is what makes it count as one.
 */
const isSignedIn = ({ accountId, continuity, workflow }: Claim) =>
  Boolean(accountId && continuity && (workflow as Partial<PostWorkflow> | null)?.create);

const canOwn = (claim: Claim): claim is Owner =>
  isSignedIn(claim) && isCount(claim.generation) && contextOf(claim) !== null;

/**
 * Continuity and workflow are compared by identity: an equal copy counts as another session and
 * ends the draft.
 */
const isSameSession = (one: Claim, other: Claim) =>
  one.accountId === other.accountId &&
  one.continuity === other.continuity &&
  one.workflow === other.workflow;

const isSameClaim = (one: Claim, other: Claim) =>
  isSameSession(one, other) &&
  one.generation === other.generation &&
  contextOf(one) === contextOf(other);

/**
 * Null continuity gives undefined, hence false.
 */
const isVouchedFor = ({ continuity, generation }: Claim) =>
  continuity?.isCurrent(generation) === true;

/** Keeps one private draft for whoever acts now, and lets one screen at a time work on it. */
export function createPostDraftSessions(tools: DraftDependencies & Kind) {
  const { operation: ownOperation = 'create' } = tools;
  const needed = [tools.createRequestId, tools.revokeObjectURL, tools.isForeground];
  // Checked at creation, so a missing tool fails here and not in the middle of a draft.
  if (needed.some((tool) => typeof tool !== 'function')) {
    throw new TypeError('POST_DRAFT_DEPENDENCIES_REQUIRED');
  }
  if (ownOperation !== 'create' && ownOperation !== 'update') {
    throw new TypeError('POST_DRAFT_OPERATION_REQUIRED');
  }

  const listeners = createListeners<void>('post drafts');
  let status: PostDraftStatus = Object.freeze({ phase: 'retired', epoch: 0, id: null });
  let held: HeldDraft | null = null;
  let owner: Owner | null = null;
  // The last report as it came, which may differ from `status`: a `ready` that its continuity does
  // not vouch for is stored here while the status says `checking`.
  let observed: PostDraftPhase | null = null;
  let current: PostDraftBinding | null = null;
  let draftCount = 0;

  function closeBinding(): void {
    if (held) held.draft.exitPending = false;
    current = null;
  }

  /** Closes the binding, and has every screen bind again. */
  function enter(phase: PostDraftStatus['phase']): PostDraftStatus {
    // Closing comes first and the status is replaced before anyone is told, so a subscriber that
    // reads back finds the old binding no longer current and the new epoch in place.
    closeBinding();
    status = Object.freeze({ phase, epoch: status.epoch + 1, id: held?.draft.id ?? null });
    held?.change();
    listeners.tell();
    return status;
  }

  function dropDraft(): void {
    const dropped = held;
    closeBinding();
    // Let go before `reset`, so whatever runs from there already finds the draft no longer held.
    held = null;
    dropped?.reset();
  }

  function forgetOwner(): void {
    dropDraft();
    owner = null;
  }

  function observe(seen: PostDraftPhase): PostDraftStatus {
    const { phase } = seen;
    if (!phases.includes(phase)) throw new TypeError('POST_DRAFT_PHASE_REQUIRED');
    const isDoubtful = phase === 'ready' && !isVouchedFor(seen);
    const isRepeated = observed?.phase === phase && isSameClaim(observed, seen);
    // A repeated report must not raise the epoch, or every screen would bind again for nothing.
    if (isRepeated && !isDoubtful && status.phase === phase) return status;
    observed = seen;
    if (phase === 'retired' || !isSignedIn(seen) || (phase === 'ready' && !canOwn(seen))) {
      forgetOwner();
      return enter('retired');
    }
    // A report without a context, as during a check, does not count as elsewhere; only a different
    // known context ends the draft.
    const isElsewhere = owner && ![null, contextOf(owner)].includes(contextOf(seen));
    if (owner && (isElsewhere || !isSameSession(owner, seen))) forgetOwner();
    if (isDoubtful) return enter('checking');
    if (owner && isSameClaim(owner, seen) && status.phase === phase) return status;
    // During a check the former owner stays, with its old generation; the next `ready` replaces it
    // and keeps the draft if session and context still match.
    if (canOwn(seen) && (phase === 'ready' || !owner)) owner = seen;
    return enter(phase);
  }

  /** Which draft the request means; null where this context has no such draft. */
  function select(request: PostDraftBindRequest, scope: ActiveContext) {
    const { operation = ownOperation, original: post } = request;
    const usual = operation === 'update' ? 'edit' : (tools.surface ?? 'home-create');
    const surface = request.surface ?? usual;
    // The surface `edit` and the operation `update` go only together: `update` on `home-create`
    // gives null, and so does `create` on `edit`.
    if ((surface === 'edit') !== (operation === 'update')) return null;
    if (surface === 'company-create' && scope.context_type !== 'company') return null;
    let original: PostDraftOriginal | null = null;
    if (operation === 'update') {
      // A request without `postId` accepts whichever post it brings.
      if (!post || post.id !== (request.postId ?? post.id)) return null;
      try {
        original = toPostDraftOriginal(post, scope, request.audienceOnly);
      } catch {
        return null;
      }
    } else if (!canAuthorPosts(scope)) return null;
    return { original, selection: { operation, surface, postId: original?.id ?? null } };
  }

  /** Calls no subscriber. Null when the request cannot be served. */
  function bind(request: PostDraftBindRequest): PostDraftBinding | null {
    if (status.phase !== 'ready' || !owner) return null;
    // The continuity is asked again because it may have moved on since the last report. Equal
    // claims also mean that the request has a scope, which the assertion below relies on.
    if (!isSameClaim(owner, request) || !isVouchedFor(request)) return null;
    // From here on the former binding is closed, even if the request then gets null.
    closeBinding();
    const { continuity, generation, workflow } = owner;
    // The role may be another one since the draft was begun.
    const wanted = select(request, request.scope!);
    if (!wanted || (held && !sameDraftValue(held.draft.selection, wanted.selection))) return null;
    const { original, selection } = wanted;

    if (!held) {
      // The count is not reset by a sign-out, so no two drafts made here share a number.
      const fresh = newDraft(++draftCount, selection, tools.createRequestId());
      if (original) Object.assign(fresh, editedContent(original, request.original!));
      const { audienceOnly } = request;
      held = holdDraft(fresh, actingOf(owner), tools, { audienceOnly });
    }
    const bound = held;
    const { draft } = bound;
    if (original && draft.original) {
      // An unconfirmed command may itself have made the next revision.
      const expected = draft.original.revision + (draft.command ? 1 : 0);
      // With an original at revision 4 and a command still kept, a post at 5 is no conflict but
      // one at 6 is; without a command 5 already is. Once set, the mark is not cleared here.
      draft.conflict ||= original.revision > expected;
    } else if (isAudience(request.audienceDefault)) {
      draft.defaultAudience = request.audienceDefault;
      applyAudienceDefault(draft);
    }
    if (!draft.storageInspected) inspectStoredDraft(bound);
    bound.rebuild();
    // Changed without a new epoch and without telling anyone, since `bind` may run while a screen
    // renders.
    if (status.id !== draft.id) status = Object.freeze({ ...status, id: draft.id });

    const binding: PostDraftBinding = createDraftBinding(bound, {
      workflow,
      isHeld: () => held === bound,
      // Must not be called before `createDraftBinding` has returned: `binding` is not initialised
      // until then, and reading it would throw.
      isCurrent: () => current === binding && continuity.isCurrent(generation),
      // Only an explicit false blocks; a continuity without `isInteractive` counts as interactive.
      isAttended: () => tools.isForeground() && continuity.isInteractive?.(generation) !== false,
      detach() {
        if (current !== binding) return false;
        // The screen leaves after the confirmation but before `end`. Going back to uncertain keeps
        // the command, so that the next screen resumes this post and does not start another.
        if (draft.commandState === 'confirmed') {
          Object.assign(draft, { commandState: 'uncertain', wasUncertain: true, saved: false });
        }
        enter(status.phase);
        return true;
      },
      dropDraft() {
        // Must precede the outer `dropDraft`, which leaves the edits alone. The call below reaches
        // that function and not this method, whose name is not in scope in its own body.
        bound.edits?.letGo();
        dropDraft();
        enter(status.phase);
      },
    });
    current = binding;
    return binding;
  }

  return Object.freeze({
    observe,
    bind,
    subscribe: listeners.subscribe,
    getStatus: () => status,
    getSelection: () => held?.draft.selection ?? null,
    /** What was edited outlives its draft, which also ends with a session or a context. */
    forgetEdits: () => held?.edits?.letGo(),
    clear(): void {
      forgetOwner();
      // Forgotten so that the next report is weighed afresh, even if it equals the last one.
      observed = null;
      enter('retired');
    },
  });
}

export type PostDraftSession = ReturnType<typeof createPostDraftSessions>;
