import type { PostDraftStore } from '#features/composer/drafts/draftPhase.records.ts';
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
  return {
    postDraftSession: unbuiltService<PostDraftStore>(),
    postDraftVault,
    postEditorDrafts: unbuiltService<PostDraftStore>(),
    postShareAttempts: unbuiltService<{ clearAccount(accountId: string): void }>(),
    postWorkflow: createPostWorkflowFromClient(client),
  };
}
