import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { actingAs, type PostScope, scopedQueryKey } from '#core/identity/actingScope.ts';
import { type ContextRole, isActingRole } from '#core/identity/scope.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { PostPollQuestion } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import type { PollState } from '../adapter/replies.records.ts';
import { invalidateFeedScope } from '../feed/feedQueries.adapter.ts';
import { useSinceRead } from '../interactions/useSinceRead.ts';
import { checkPollState, type PolledPost } from './polls.adapter.ts';
import { PollView } from './PollView.tsx';

interface VotablePollProps {
  post: PolledPost;
  poll: PostPollQuestion;
  scope: PostScope;
  role: ContextRole | null | undefined;
  service: PostService;
}

interface Vote {
  busy: boolean;
  option: number | null;
  problem?: 'unsure' | 'conflict' | 'refused' | 'forbidden';
}

const problemOf = (status: number | undefined): Vote['problem'] =>
  status === 401 || status === 403 ? 'forbidden' : status === 409 ? 'conflict' : 'refused';

/** A poll that shows its results to whoever has voted. */
export function VotablePoll({ post, poll, scope, role, service }: VotablePollProps) {
  const client = useQueryClient();
  const of = { ...actingAs(scope), post_id: post.id };
  const queryKey = ['post-poll', post.id, ...scopedQueryKey('', scope).slice(1), post.poll_key];
  const read = useQuery({
    queryKey,
    queryFn: async () => checkPollState(await service.getPoll(of), post),
    // A card that was scrolled out of sight and back is no reason to ask again.
    staleTime: 30_000,
    refetchOnMount: true,
    // The page was out of sight: others have voted since.
    refetchOnWindowFocus: 'always',
    retry: false,
  });
  useOnChange(JSON.stringify(post.poll_votes), () => void read.refetch());
  const [command] = useState(() =>
    createHeldCommand({
      send: async (vote: typeof of & { poll_key: string; option_index: number }) =>
        checkPollState(await service.votePoll(vote), post, vote.option_index),
    }),
  );
  // A newer reading also tells what became of a vote.
  const [vote, setVote] = useSinceRead<Vote>(String(read.dataUpdatedAt));
  const state = read.data;
  const problem = vote?.problem;
  const canVote = isActingRole(role);

  async function show(option: number, sent: Promise<Outcome<PollState>>): Promise<void> {
    setVote({ busy: true, option });
    const outcome = await sent;
    if (outcome.end === 'done') {
      // Results that are being read may be older than this vote.
      await client.cancelQueries({ queryKey });
      client.setQueryData(queryKey, outcome.reply);
      setVote({ busy: false, option: null });
    } else if (outcome.end === 'unknown') {
      setVote({ busy: false, option, problem: 'unsure' });
    } else if (outcome.end === 'refused') {
      setVote({ busy: false, option: null, problem: problemOf(errorStatus(outcome.error)) });
    }
  }

  function choose(option: number): void {
    if (!state) return;
    command.release();
    void show(option, command.give({ ...of, poll_key: state.poll_key, option_index: option }));
  }

  function reload(): void {
    if (problem === 'conflict') invalidateFeedScope(client, scope, post.id);
    setVote({ busy: false, option: null });
    void read.refetch();
  }

  if (problem === 'forbidden') return null;
  const notice =
    problem === 'unsure' ? (
      <CommandNotice
        retryLabel="Riprova voto"
        onRetry={() => void show(vote!.option!, command.repeat())}
      >
        Voto non confermato. Riprova la stessa scelta.
      </CommandNotice>
    ) : (
      (problem || read.isError) && (
        <ErrorBox unasked retryLabel="Riprova sondaggio" busy={read.isFetching} onRetry={reload}>
          Ricarica il sondaggio prima di votare.
        </ErrorBox>
      )
    );
  return (
    <PollView
      poll={poll}
      counts={state?.counts ?? []}
      totalVotes={state?.total ?? 0}
      viewerOption={state?.viewer_option ?? null}
      showResults={state !== undefined && state.viewer_option !== null}
      pendingOption={vote?.option}
      loading={read.isPending}
      error={read.isError}
      disabled={!canVote || !state || read.isError || vote?.busy === true || problem !== undefined}
      canChange={canVote}
      onVote={choose}
      actions={notice}
    />
  );
}
