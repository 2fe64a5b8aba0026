import { lazyAdapter } from '#backend/lazyAdapter.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { createPostAdapter } from '#features/posts/adapter/post.adapter.ts';
import { type PostWorkflow, requireAccount } from './postWorkflow.records.ts';

const editingCode = () => import('./postEditing.adapter.ts');

/**
 * What editors and cards do with posts. The first page shows cards, which only ask for their pictures:
 * the rest is fetched after it.
 */
export function createPostWorkflowFromClient(
  client: Parameters<typeof createPostAdapter>[0],
): PostWorkflow {
  const posts = createPostAdapter(client);
  const editing = lazyAdapter(editingCode, (module) => module.createPostEditing(posts));
  // Nobody who publishes should wait for the code, or lack it because the network is gone.
  void afterFirstPage.then(editingCode).catch(() => {});
  return Object.freeze<PostWorkflow>({
    create: editing.create,
    update: editing.update,
    createComment: editing.createComment,
    deleteComment: editing.deleteComment,
    delete: editing.delete,
    getDraftUrl: editing.getDraftUrl,
    discardDraft: editing.discardDraft,
    getMentionSupport: editing.getMentionSupport,
    async getPostUrl(command) {
      requireAccount(command);
      return posts.getPostMediaUrl(command);
    },
    async getCommentUrl(command) {
      requireAccount(command);
      return posts.getPostCommentMediaUrl(command);
    },
  });
}
