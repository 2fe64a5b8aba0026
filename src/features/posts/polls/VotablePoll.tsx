/*
 * Lets an acting user vote on the poll of a post. A query reads the state of the poll and a held
 * command sends the vote; both replies pass through checkPollState, so one that belongs to a
 * changed poll counts as a failure. A confirmed vote goes straight into the query's cache, and a
 * newer reading in turn releases a vote that is not being sent.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { isAccessLost, isConflict } from '#core/data/refusals.ts';
import { useFailedRead } from '#core/hooks/useFailedRead.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { actingAs, type PostScope, scopedQueryKey } from '#core/identity/actingScope.ts';
import { type ContextRole, isActingRole } from '#core/identity/scope.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { PostPollQuestion } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { invalidateFeedScope } from '../feed/feedQueries.adapter.ts';
import type { PostVisit } from '../services/postVisit.records.ts';
import { checkPollState, type PolledPost } from './polls.adapter.ts';
import { PollView } from './PollView.tsx';

interface VotablePollProps {
  post: PolledPost;
  poll: PostPollQuestion;
  scope: PostScope;
  role: ContextRole | null | undefined;
  service: PostService;
  visit?: PostVisit | null;
}

/** A poll that shows its results to whoever has voted. */
export function VotablePoll({ post, poll, scope, role, service, visit }: VotablePollProps) {
  const client = useQueryClient();
  const of = { ...actingAs(scope), post_id: post.id };
  // The scope and poll_key keep the states of other contexts and other versions of the poll apart
  // in the cache.
  const queryKey = ['post-poll', post.id, ...scopedQueryKey('', scope).slice(1), post.poll_key];
  const read = useQuery({
    queryKey,
    // No option is passed here, so whatever vote is on record is accepted; the reply to a vote
    // must name the option that was sent.
    queryFn: async () => checkPollState(await service.getPoll(of), post),
    // A card that was scrolled out of sight and back is no reason to ask again.
    staleTime: 30_000,
    refetchOnMount: true,
    // The page was out of sight: others have voted since.
    refetchOnWindowFocus: 'always',
    // A post that does not carry its votes never tells of new ones. Only voters see the results.
    refetchInterval: ({ state }) =>
      !post.poll_votes && typeof state.data?.viewer_option === 'number' && 30_000,
    retry: false,
  });
  const { hasFailed, busy } = useFailedRead(read);
  // Compared as text, so that a new array with the same votes does not cause another read.
  useOnChange(JSON.stringify(post.poll_votes), () => void read.refetch());
  const vote = useHeldCommand({
    send: async (sent: typeof of & { poll_key: string; option_index: number }) =>
      checkPollState(await service.votePoll(sent), post, sent.option_index),
    async onSettled(outcome) {
      if (outcome.end !== 'done') return;
      // Results that are being read may be older than this vote.
      await client.cancelQueries({ queryKey });
      client.setQueryData(queryKey, outcome.reply);
    },
  });
  // A newer reading also tells what became of a vote.
  useOnChange(read.dataUpdatedAt, () => vote.status !== 'sending' && vote.release());
  const state = read.data;
  // Before the first reading can_vote is unknown and does not count against voting; the buttons
  // are disabled then because there is no state.
  const canVote = isActingRole(role) && state?.can_vote !== false;
  const isChanged = isConflict(vote.error);

  function choose(option: number): void {
    // Nothing is sent before a state has been read, nor when tellOffline returns true.
    if (!state || tellOffline()) return;
    void vote.give({ ...of, poll_key: state.poll_key, option_index: option });
  }

  function reload(): void {
    // A visit is refreshed as a whole. Without one, a conflict means the feed may hold an old
    // poll, so its entries are invalidated too.
    if (visit) visit.refresh();
    else if (isChanged) invalidateFeedScope(client, scope, post.id);
    vote.dismiss();
    void read.refetch();
  }

  // Stands after the hooks, which React needs in the same order at each render.
  if (isAccessLost(vote.error)) return null;
  const [trouble, retryLabel] =
    visit && isChanged
      ? ['Il sondaggio è cambiato.', 'Ricarica sondaggio']
      : ['Ricarica il sondaggio prima di votare.', 'Riprova sondaggio'];
  // A vote with an unknown outcome may have been counted, so just the same vote is offered again;
  // a refusal or a failed read leads to a reload.
  const notice =
    vote.status === 'unknown' ? (
      <CommandNotice retryLabel="Riprova voto" onRetry={vote.repeat}>
        Voto non confermato. Riprova la stessa scelta.
      </CommandNotice>
    ) : (
      (vote.status === 'refused' || hasFailed) && (
        <ErrorBox unasked retryLabel={retryLabel} busy={busy} onRetry={reload}>
          {trouble}
        </ErrorBox>
      )
    );
  // An option index of 0 is a vote too, so results depend on a comparison with null and not on
  // truthiness.
  return (
    <PollView
      poll={poll}
      counts={state?.counts ?? []}
      totalVotes={state?.total ?? 0}
      viewerOption={state?.viewer_option ?? null}
      showResults={state !== undefined && state.viewer_option !== null}
      pendingOption={vote.held?.option_index}
      loading={
        read.isPending && !hasFailed && (visit ? 'Caricamento sondaggio…' : 'Caricamento risultati')
      }
      error={hasFailed}
      disabled={!canVote || !state || hasFailed || vote.status !== 'idle'}
      canChange={canVote}
      onVote={choose}
      actions={notice}
    />
  );
}
