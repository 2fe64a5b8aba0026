import type { SessionContinuity } from '#core/identity/auth.ts';
import type { ActiveContext } from '#core/identity/scope.ts';

/** Whether drafts may be open, must wait for the session, or belong to nobody any more. */
export interface PostDraftPhase {
  phase: 'ready' | 'checking' | 'retired';
  accountId: string | null;
  generation: number;
  continuity: SessionContinuity | null;
  /** Only while ready. */
  scope?: ActiveContext;
  workflow: unknown;
}

/** What every holder of post drafts offers to the gate that watches over sign-in and contexts. */
export interface PostDraftStore {
  observe(phase: PostDraftPhase): void;
  clear(): void;
}
