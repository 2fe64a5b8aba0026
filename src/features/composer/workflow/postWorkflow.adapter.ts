import type { CallOptions } from '#core/data/currency.ts';
import { createBackendError } from '#core/data/errors.ts';
import { contextType, having, text } from '#core/data/exact.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import { checkMentionCapabilities } from '#features/posts/adapter/mentions.adapter.ts';
import { createPostAdapter, type PostAdapter } from '#features/posts/adapter/post.adapter.ts';

const named = text(1, undefined, /\S/);
const account = having({ expected_account_id: named });
const editor = having({ context_type: contextType, context_id: named, expected_account_id: named });

function scoped<C>(rule: typeof account | typeof editor, command: C): C {
  if (!rule(command)) throw createBackendError(400, 'POST_EDITOR_SCOPE_REQUIRED');
  return command;
}

type Posts = Pick<
  PostAdapter,
  'getPostMediaUrl' | 'getPostCommentMediaUrl' | 'deletePost' | 'getPostMentionCapabilities'
>;
type CommandOf<K extends keyof Posts> = Parameters<Posts[K]>[0];

/** What editors and cards do with posts. Nothing is sent without the account and context it is for. */
export function createPostWorkflow(posts: Posts) {
  return Object.freeze({
    getPostUrl: async (command: CommandOf<'getPostMediaUrl'>) =>
      posts.getPostMediaUrl(scoped(account, command)),
    getCommentUrl: async (command: CommandOf<'getPostCommentMediaUrl'>) =>
      posts.getPostCommentMediaUrl(scoped(account, command)),
    delete: async (command: CommandOf<'deletePost'>) => posts.deletePost(scoped(editor, command)),
    async getMentionSupport(
      scope: Parameters<typeof checkMentionCapabilities>[1],
      options?: Pick<CallOptions, 'assertCurrent'>,
    ) {
      const { context_type, context_id, expected_account_id } = scoped(editor, scope);
      return checkMentionCapabilities(
        posts,
        { context_type, context_id, expected_account_id },
        options,
      );
    },
  });
}

export interface PostWorkflow extends ReturnType<typeof createPostWorkflow> {
  /** The device's copies of pictures, where the shell has bound them to the account. */
  readonly localImages?: LocalImageCache | null;
}

export const createPostWorkflowFromClient = (
  client: Parameters<typeof createPostAdapter>[0],
): PostWorkflow => createPostWorkflow(createPostAdapter(client));
