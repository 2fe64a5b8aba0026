/*
 * Wires the post composer: drafts, their vault, share attempts and the publishing workflow.
 * Sessions and editor drafts get the same `drafts` object and so write to one vault. All but the
 * workflow is fetched on demand.
 */
import { lazyStore } from '#core/page/lazyStore.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { lazyDrafts } from '#features/composer/drafts/lazyDrafts.adapter.ts';
import { createPostWorkflowFromClient } from '#features/composer/workflow/postWorkflow.adapter.ts';
import type { PrivateVault } from '#storage/drafts/draft.records.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import type { Wiring } from './wiring.ts';

const vault = () => import('#storage/drafts/postDraftVault.ts');
const sessions = () => import('#features/composer/drafts/draftSessions.controller.ts');
const editors = () => import('#features/composer/drafts/editorDrafts.controller.ts');
const shares = () => import('#features/composer/sharing/shareRegistry.controller.ts');
const createRequestId = () => crypto.randomUUID();

export function composerServices({ client, options }: Wiring) {
  // A vault given in the options replaces the default one, which is bound to the project and
  // loaded on first use.
  const postDraftVault: PrivateVault =
    options.postDraftVault ??
    lazy(vault, (m) =>
      m.createDefaultPostDraftVault({ projectId: options.projectRef, createRequestId }),
    );
  const drafts = {
    vault: postDraftVault,
    createRequestId,
    revokeObjectURL: (address: string) => URL.revokeObjectURL(address),
    isForeground: isDocumentVisible,
  };
  const attempts = lazyStore(shares, (m) => m.createPostShareRegistry());
  return {
    postDraftSession: lazyDrafts(sessions, (m) => m.createPostDraftSessions(drafts)),
    postDraftVault,
    postEditorDrafts: lazyDrafts(editors, (m) => m.createPostEditorDrafts(drafts)),
    postShareAttempts: Object.freeze({
      ...attempts,
      // Replaces the clearAccount spread from `attempts`. It goes through `peek`, so clearing an
      // account does not load the registry just to empty it; when there is none yet, the result is
      // undefined.
      clearAccount: (accountId: string) => attempts.peek()?.clearAccount(accountId),
    }),
    postWorkflow: createPostWorkflowFromClient(client),
  };
}
