import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { createPostDraftSessions } from '#features/composer/drafts/draftSessions.controller.ts';
import { createPostEditorDrafts } from '#features/composer/drafts/editorDrafts.controller.ts';
import { createPostWorkflowFromClient } from '#features/composer/workflow/postWorkflow.adapter.ts';
import type { PostDraftVault } from '#storage/drafts/draft.records.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { unbuiltService } from '../unbuilt.ts';
import type { Wiring } from './wiring.ts';

const vault = () => import('#storage/drafts/postDraftVault.ts');
const createRequestId = () => crypto.randomUUID();

export function composerServices({ client, options }: Wiring) {
  const postDraftVault: PostDraftVault =
    options.postDraftVault ??
    lazy(vault, (m) =>
      m.createDefaultPostDraftVault({ projectId: options.projectRef, createRequestId }),
    );
  // The gate tells drafts of the session from the first render on, so they cannot come later.
  const drafts = {
    vault: postDraftVault,
    createRequestId,
    revokeObjectURL: (address: string) => URL.revokeObjectURL(address),
    isForeground: isDocumentVisible,
  };
  return {
    postDraftSession: createPostDraftSessions(drafts),
    postDraftVault,
    postEditorDrafts: createPostEditorDrafts(drafts),
    postShareAttempts: unbuiltService<{ clearAccount(accountId: string): void }>(),
    postWorkflow: createPostWorkflowFromClient(client),
  };
}
