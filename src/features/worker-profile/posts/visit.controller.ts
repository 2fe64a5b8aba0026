import { codeError } from '#core/data/errors.ts';
import { legacyPostService } from '#features/posts/feed/feedQueries.adapter.ts';
import type { PostVisit } from '#features/posts/services/postVisit.records.ts';
import { isForbidden } from './binding.controller.ts';
import type { ProfilePostStream } from './stream.controller.ts';
import type { ProfilePollState } from './receipts.records.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

/** Who has not voted is told no results. */
function tallyOf({ poll_key, poll, counts, total, viewer_option, can_vote }: ProfilePollState) {
  const known = { counts: counts ?? poll.options.map(() => 0), total: total ?? 0 };
  return { success: true as const, poll_key, poll, ...known, viewer_option, can_vote };
}

/**
 * One post of a profile as the feed's controls know posts. To what they send it adds the visitor's
 * right to write and the revision; what the backend confirms goes into the stream.
 */
export function createPostVisit(
  posts: VisitorPosts,
  stream: ProfilePostStream,
  post_id: string,
  grant_epoch: string,
): PostVisit {
  const ids = new Map<string, string>();
  let poll: ProfilePollState | null = null;

  function current() {
    const post = stream.find(post_id);
    if (!post) throw codeError('PROFILE_POST_GONE');
    return post;
  }

  /** The same wish about the same revision is the same command, also when its answer was lost. */
  function change(wish: string, expected_revision: number) {
    const name = `${wish} ${expected_revision}`;
    const mutation_id = ids.get(name) ?? crypto.randomUUID();
    ids.set(name, mutation_id);
    return { post_id, grant_epoch, expected_revision, mutation_id };
  }

  async function whileAllowed<T>(command: Promise<T>): Promise<T> {
    try {
      return await command;
    } catch (error) {
      if (isForbidden(error)) stream.withdrawRight(post_id);
      throw error;
    }
  }

  async function setFlag(action: 'like' | 'save', desired: boolean) {
    const revision = current().interaction?.[`${action}_revision`] ?? 0;
    const command = { ...change(`${action} ${desired}`, revision), action, desired };
    const receipt = await whileAllowed(posts.setFlag(command));
    stream.confirm(receipt);
    return receipt;
  }

  function hold(state: ProfilePollState) {
    // A read that began before a vote was confirmed is older.
    const isOlder = poll?.poll_key === state.poll_key && state.revision < poll.revision;
    if (!isOlder) poll = state;
    return state;
  }
  const readPoll = async () => hold(await posts.readPoll(current()));

  return Object.freeze<PostVisit>({
    refresh: () => stream.refresh(),
    service: {
      ...legacyPostService,
      async togglePostLike({ liked }) {
        const { is_liked, likes_count } = await setFlag('like', liked);
        return { liked: is_liked, likes_count };
      },
      async toggleSavePost({ saved }) {
        return { saved: (await setFlag('save', saved)).is_saved };
      },
      getPoll: async () => tallyOf(await readPoll()),
      async votePoll({ poll_key, option_index }) {
        const { revision } = poll?.poll_key === poll_key ? poll : await readPoll();
        const wish = change(`vote ${poll_key} ${option_index}`, revision);
        const command = { ...wish, poll_key, option_index };
        return tallyOf(hold(await whileAllowed(posts.vote(current(), command))));
      },
    },
  });
}
