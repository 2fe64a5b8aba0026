/*
 * Lets the feed's post controls act on a single profile post. Their calls become commands to
 * `posts`; confirmed flags and comment counts go on to `stream`, where the next command finds the
 * current revision. Command ids, the latest poll state and the client ids of new comments live in
 * the closure, so a new visit starts without them. A refused like, save or vote withdraws the
 * right to write in the stream.
 */
import { codeError } from '#core/data/errors.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { PostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';
import type { PollState, PostComment } from '#features/posts/adapter/replies.records.ts';
import { legacyPostService } from '#features/posts/feed/feedQueries.adapter.ts';
import type { PostVisit } from '#features/posts/services/postVisit.records.ts';
import type { PageCursor } from './pages.records.ts';
import type { ProfileComment } from './profilePost.records.ts';
import type { ProfilePostStream } from './stream.controller.ts';
import type { ProfilePollState } from './receipts.records.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

export interface ProfileVisit extends PostVisit {
  workflow: Pick<PostWorkflow, 'createComment' | 'deleteComment'>;
  readCommentImageUrl(comment: PostComment): Promise<string>;
}

/** Who has not voted is told no results. `Required`: what polls say is not forgotten for visitors. */
function tallyOf(state: ProfilePollState): Required<PollState> {
  // Hidden results become zeros of the right length: for three options, `[0, 0, 0]` and a total of
  // 0. A null `viewer_option` is what tells them from real zeros.
  const { poll_key, poll, counts, total, viewer_option, can_vote } = state;
  const known = { counts: counts ?? poll.options.map(() => 0), total: total ?? 0 };
  return { success: true, poll_key, poll, ...known, viewer_option, can_vote };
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
): ProfileVisit {
  // Maps a wish with its revision, such as `like true 4`, to the command's id.
  const ids = new Map<string, string>();
  let poll: ProfilePollState | null = null;
  /** A comment that is read does not say under which id it was written. */
  const clientIds = new Map<string, string>();

  // Read anew for each use, since the stream replaces its posts. A flag or vote for a post that
  // has left the stream fails here, before the command is sent.
  function current() {
    const post = stream.find(post_id);
    if (!post) throw codeError('PROFILE_POST_GONE');
    return post;
  }

  /** The same wish about the same revision is the same command, also when its answer was lost. */
  function change(wish: string, expected_revision: number) {
    // Once `like true 4` is confirmed, the revision is 5 and the next wish gets a new id. Without
    // the revision in the name, a later like would reuse the id of the first one.
    const name = `${wish} ${expected_revision}`;
    const mutation_id = ids.get(name) ?? crypto.randomUUID();
    ids.set(name, mutation_id);
    return { post_id, grant_epoch, expected_revision, mutation_id };
  }

  // Only a refusal withdraws the right; other failures leave it, so the visitor can try again. The
  // error is thrown on in both cases, so the control learns that nothing was confirmed.
  async function whileAllowed<T>(command: Promise<T>): Promise<T> {
    try {
      return await command;
    } catch (error) {
      if (isRefusedRead(error)) stream.withdrawRight(post_id);
      throw error;
    }
  }

  async function setFlag(action: 'like' | 'save', desired: boolean) {
    // Likes and saves have separate revisions, so a confirmed save does not make a waiting like
    // outdated.
    const revision = current().interaction?.[`${action}_revision`] ?? 0;
    const command = { ...change(`${action} ${desired}`, revision), action, desired };
    const receipt = await whileAllowed(posts.setFlag(command));
    stream.confirm(receipt);
    return receipt;
  }

  // Keeps the state whose revision the next vote builds on. Revisions are compared only under the
  // same `poll_key`; a state with another key replaces the held one whatever its revision.
  function hold(state: ProfilePollState) {
    // A read that began before a vote was confirmed is older.
    const isOlder = poll?.poll_key === state.poll_key && state.revision < poll.revision;
    if (!isOlder) poll = state;
    return state;
  }
  const readPoll = async () => hold(await posts.readPoll(current()));

  // Hands the reply back unchanged, so it can wrap a result on its way out.
  function count<T extends { comments_count: number }>(reply: T): T {
    stream.reconcileCommentsCount(post_id, reply.comments_count);
    return reply;
  }

  return Object.freeze<ProfileVisit>({
    refresh: () => stream.refresh(),
    service: {
      ...legacyPostService,
      // `liked` is the state that is wanted, not the present one.
      async togglePostLike({ liked }) {
        const { is_liked, likes_count } = await setFlag('like', liked);
        return { liked: is_liked, likes_count };
      },
      async toggleSavePost({ saved }) {
        return { saved: (await setFlag('save', saved)).is_saved };
      },
      getPoll: async () => tallyOf(await readPoll()),
      async votePoll({ poll_key, option_index }) {
        // A held state about the same poll saves a read. Otherwise the poll is read first, because
        // the vote needs its revision.
        const { revision } = poll?.poll_key === poll_key ? poll : await readPoll();
        // The option is part of the wish: another choice at the same revision is another command
        // with its own id.
        const wish = change(`vote ${poll_key} ${option_index}`, revision);
        const command = { ...wish, poll_key, option_index };
        return tallyOf(hold(await whileAllowed(posts.vote(current(), command))));
      },
      async getComments({ cursor = null }) {
        const page = count(await posts.readComments(post_id, cursor as PageCursor | null));
        // Comments written during this visit get their `client_id` back, so they can be matched
        // with what was sent. The others keep null.
        const items = page.items.map((comment) => ({
          ...comment,
          client_id: clientIds.get(comment.id) ?? null,
        }));
        return { ...page, items };
      },
    },
    workflow: {
      async createComment({ client_id, content, parent_id = null, image }) {
        const command = { post_id, grant_epoch, client_id, content, parent_id };
        // The picture goes first, because the comment refers to it by id. If staging fails, no
        // comment is created.
        const written = image && (await posts.stageImage(command, image as PostMediaDraft));
        const receipt = await posts.createComment({
          ...command,
          ...(written && { image_asset_id: written }),
        });
        // Stored before the count changes, so a reading of the comments that follows already finds
        // the id.
        clientIds.set(receipt.comment_id, client_id);
        return count(receipt);
      },
      async deleteComment({ comment_id }) {
        return count(await posts.deleteComment({ post_id, grant_epoch, comment_id }));
      },
    },
    /** Of a comment that `getComments` gave. */
    async readCommentImageUrl(comment) {
      return (await posts.readCommentImageAddress(comment as ProfileComment)).signed_url;
    },
  });
}
