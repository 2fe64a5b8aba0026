import { codeError } from '#core/data/errors.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PollState } from '../adapter/replies.records.ts';

/** A post or a reposted one; only what its poll needs. */
export type PolledPost = Pick<PostRecord, 'id' | 'poll' | 'poll_key' | 'poll_votes'>;

const textOf = (poll: PolledPost['poll']) => JSON.stringify([poll?.question, poll?.options]);

/** Votes count only for the very poll that is on screen: its author may have changed it since. */
export function checkPollState(state: PollState, post: PolledPost, option?: number): PollState {
  const isSamePoll = state.poll_key === post.poll_key && textOf(state.poll) === textOf(post.poll);
  if (!isSamePoll) throw codeError('POST_POLL_RESPONSE_INVALID');
  if (state.viewer_option !== (option ?? state.viewer_option)) {
    throw codeError('POST_POLL_ACK_INVALID');
  }
  return state;
}
