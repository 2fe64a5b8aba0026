/*
 * Chooses how the poll of a post appears: not at all if there is none, as a plain list when it is
 * read only or no scope can be built, and otherwise as a VotablePoll for the acting user.
 */
import { buildPostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { legacyPostService } from '../feed/feedQueries.adapter.ts';
import type { PostVisit } from '../services/postVisit.records.ts';
import type { PolledPost } from './polls.adapter.ts';
import { VotablePoll } from './VotablePoll.tsx';

interface PostPollProps {
  /** Also a post inside a repost. */
  post: PolledPost;
  /** The question and its options, no more. */
  readOnly?: boolean;
  service?: PostService;
  visit?: PostVisit | null;
}

/**
 * A service passed in wins over that of the visit; with neither, legacyPostService is used for
 * voting.
 */
export function PostPoll({ post, readOnly, visit, service = visit?.service }: PostPollProps) {
  const { user, activeContext } = useUserContext();
  const { poll, poll_key } = post;
  const scope = buildPostScope(user, activeContext);
  if (!poll) return null;
  // A vote is sent in the name of a scope, so without one the options are list items and not
  // buttons.
  if (readOnly || !scope) {
    return (
      <section aria-label="Sondaggio" className="flex flex-col gap-2">
        <p className="font-semibold text-pretty">{poll.question}</p>
        <ul className="flex flex-col gap-2">
          {poll.options.map((option, index) => (
            // Two options may say the same.
            // oxlint-disable-next-line react/no-array-index-key
            <li key={index} className="min-h-11 rounded-md border border-line px-3 py-3">
              {option}
            </li>
          ))}
        </ul>
      </section>
    );
  }
  return (
    <VotablePoll
      // Another account, context or version of the poll starts afresh.
      key={`${postScopeKey(scope, post.id)} ${poll_key}`}
      post={post}
      poll={poll}
      scope={scope}
      role={activeContext.role}
      service={service ?? legacyPostService}
      visit={visit}
    />
  );
}
