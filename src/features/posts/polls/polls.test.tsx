/*
 * Plays votes on a post's poll against scripted replies, and checks both what the reader sees and
 * what is sent. The first test draws `PollView` alone from given numbers; the others mount
 * `PostPoll`, mostly through `showPoll`, whose `replies` decide what `getPoll` and `votePoll`
 * answer. A test then waits with `ready`, presses an option, and reads the outcome from the
 * Italian texts, the buttons or the recorded calls of the service. Where a poll must change
 * midway, the reply is swapped before the step that causes the next reading.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { ContextRole, ContextType } from '#core/identity/scope.ts';
import { ToastHost } from '#ui/overlays/toast.tsx';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, samplePost, sampleReplies } from '../adapter/replies.fixtures.ts';
import { fakePosts, press, showAs } from '../card/card.fixtures.tsx';
import { PollView } from './PollView.tsx';
import { PostPoll } from './PostPoll.tsx';

const voted = { ...sampleReplies.pollState, counts: [2, 1], total: 3, viewer_option: 0 };
/**
 * The same poll one vote earlier: a vote for option 0 turns counts of 1 and 1, total 2, into the 2
 * and 1, total 3, of `voted`.
 */
const open = { ...voted, counts: [1, 1], total: 2, viewer_option: null };
/**
 * A rejection without any backend status, so the sender cannot tell whether the vote was counted.
 */
const lost = () => Promise.reject(new Error('Failed to fetch'));

/**
 * Shows the poll to the owner of a worker context unless told otherwise. The returned `service`
 * records its calls, and the rest comes from `showAs`, such as `client` and `show`.
 */
function showPoll(replies: object, role: ContextRole = 'owner', type: ContextType = 'worker') {
  const service = fakePosts<PostService>(replies);
  const shown = showAs(<PostPoll post={samplePost} service={service} />, { type, role });
  return { service, ...shown };
}

const option = (name: RegExp) => screen.getByRole('button', { name });
/**
 * An option can be pressed only once it is enabled. A click before that would do nothing, and the
 * test would then wait for a vote that was never sent.
 */
const ready = () => waitFor(() => expect(option(/Lunedì/)).toBeEnabled());

it.each([
  [[1, 1, 1], 3, ['33%', '33%', '33%']],
  [[0, 0], 0, ['0%', '0%']],
  // Half a percent goes up, also where a division of decimals falls just short of it.
  [[57, 143], 200, ['29%', '72%']],
])('shows %j of %i votes as %j', (counts, total, shares) => {
  // Shares are rounded one by one and need not add up to 100: three times 33 gives 99, while 57
  // and 143 of 200 are 28.5 and 71.5 percent and give 29 + 72 = 101. A poll without votes shows
  // 0%, not the result of dividing by zero.
  const poll = { question: 'Quando?', options: counts.map((_, i) => `Scelta ${'abc'[i]}`) };
  render(
    <PollView
      poll={poll}
      counts={counts}
      totalVotes={total}
      viewerOption={0}
      showResults
      disabled={false}
      canChange={false}
      onVote={() => {}}
    />,
  );
  expect(screen.getAllByText(/^\d+%$/).map(({ textContent }) => textContent)).toEqual(shares);
  expect(screen.getByText(`${total} voti`)).toBeVisible();
});

it('shows results after a vote, which can be changed', async () => {
  // Confirms whichever option was asked for, so both the first vote and the changed one count as
  // accepted. The counts stay the same, as this test does not look at them.
  const votePoll = ({ option_index: viewer_option }: { option_index: number }) => ({
    ...voted,
    viewer_option,
  });
  const { service } = showPoll({ getPoll: open, votePoll });
  await ready();
  // Nobody sees percentages before voting.
  expect(screen.queryByText(/%$/)).toBeNull();
  await userEvent.click(option(/Lunedì/));
  await screen.findByText('3 voti · Puoi cambiare scelta');
  expect(option(/Lunedì/)).toHaveAttribute('aria-pressed', 'true');
  await userEvent.click(option(/Martedì/));
  await waitFor(() => expect(option(/Martedì/)).toHaveAttribute('aria-pressed', 'true'));
  // The second call is the change of mind. It must name the same poll and the new option, here
  // index 1.
  expect(service.votePoll.mock.calls[1]![0]).toMatchObject({
    poll_key: samplePost.poll_key,
    option_index: 1,
  });
});

it.each([
  ['a lost reply', lost],
  ['the confirmation of another choice', () => ({ ...voted, viewer_option: 1 })],
])('sends the same vote again after %s', async (_what, first) => {
  // The first reply leaves the vote for option 0 unconfirmed, either by failing or by naming
  // option 1. The second one confirms it.
  const votePoll = vi.fn<() => object>().mockImplementationOnce(first).mockReturnValue(voted);
  const { service } = showPoll({ getPoll: open, votePoll });
  await ready();
  await userEvent.click(option(/Lunedì/));
  await screen.findByText('Voto non confermato. Riprova la stessa scelta.');
  // While the outcome is unknown the other option stays locked, so what can be sent next is the
  // same choice and not a second, different vote.
  expect(option(/Martedì/)).toBeDisabled();
  await press('Riprova voto');
  await screen.findByText(/^3 voti/);
  // Compares the whole first argument of both calls. A retry that built its request anew with any
  // differing field would fail here.
  const [[sent], [again]] = service.votePoll.mock.calls as [[unknown], [unknown]];
  expect(again).toEqual(sent);
});

it('holds no vote that was pressed offline', async () => {
  const { service } = showPoll({ getPoll: open, votePoll: voted });
  render(<ToastHost />);
  await ready();
  // The browser claims to be offline for the first click. This has to be restored before the
  // second click, or that vote would be refused too.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await userEvent.click(option(/Martedì/));
  await screen.findByText(/^Sei offline/);
  network.mockRestore();
  await userEvent.click(option(/Lunedì/));
  await screen.findByText(/^3 voti/);
  // The single call belongs to the second click. Had the offline vote been queued, there would be
  // two.
  expect(service.votePoll).toHaveBeenCalledOnce();
});

it('lets people vote again after a conflict, even if the poll is still the same', async () => {
  const votePoll = vi
    .fn<() => object>()
    .mockImplementationOnce(() => Promise.reject(createBackendError(409)))
    .mockReturnValue(voted);
  const { client } = showPoll({ getPoll: open, votePoll });
  // Puts an entry for the post's detail into the query cache beforehand, since a query that does
  // not exist has no state that could be marked as invalidated.
  const detail = ['post-detail', samplePost.id, 'giulia', 'worker', 'g1'];
  client.setQueryData(detail, {});
  await ready();
  await userEvent.click(option(/Lunedì/));
  await screen.findByText('Ricarica il sondaggio prima di votare.');
  await press('Riprova sondaggio');
  expect(client.getQueryState(detail)?.isInvalidated).toBe(true);
  // `getPoll` still answers with `open`, so the options must become usable again through the new
  // reading itself, not through a difference in its data.
  await ready();
  await userEvent.click(option(/Lunedì/));
  await screen.findByText(/^3 voti/);
});

it('takes the poll away from whoever may no longer see it', async () => {
  showPoll({ getPoll: open, votePoll: () => Promise.reject(createBackendError(403)) });
  await ready();
  await userEvent.click(option(/Lunedì/));
  // The post passed in still contains the question, so the component has to hide it by itself
  // after a 403.
  await waitFor(() => expect(screen.queryByText(samplePost.poll.question)).toBeNull());
});

// Each reply breaks one rule: 1 + 1 votes are not 3, the key is that of another poll, or the
// question differs from the one in the post.
it.each([
  ['adds up wrong', { ...open, total: 3 }],
  ['is of another poll', { ...open, poll_key: idOf(90) }],
  ['asks something else', { ...open, poll: { ...open.poll, question: 'Chi?' } }],
])('shows no results that %s', async (_what, getPoll) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  showPoll({ getPoll });
  await screen.findByText('Sondaggio temporaneamente non disponibile');
  // The options remain on the page although the reading was refused, but none of its results can
  // be acted on: the button is there and disabled.
  expect(option(/Lunedì/)).toBeDisabled();
});

it('lets a viewer of a company look, not vote', async () => {
  showPoll({ getPoll: voted }, 'viewer', 'company');
  // A plain string must match the whole text, so this also proves that the hint about changing
  // one's choice is absent.
  await screen.findByText('3 voti');
  expect(option(/Lunedì/)).toBeDisabled();
});

it('lets a profile’s visitor vote where the backend allows it, and reads a changed poll anew', async () => {
  const getPoll = vi.fn(() => ({ ...open, can_vote: true }));
  const votePoll = () => Promise.reject(createBackendError(409));
  // A visitor's poll gets its service from `visit` instead of the `service` prop, and `refresh` is
  // watched to see that the profile's posts are read again.
  const visit = { service: fakePosts<PostService>({ getPoll, votePoll }), refresh: vi.fn() };
  showAs(<PostPoll post={samplePost} visit={visit} />);
  await ready();
  await userEvent.click(option(/Lunedì/));
  expect(await screen.findByText('Il sondaggio è cambiato.')).toBeVisible();
  // The next reading withdraws the permission. The disabled option at the end thus shows that the
  // new reply was used, not just that the message went away.
  getPoll.mockReturnValue({ ...open, can_vote: false });
  await press('Ricarica sondaggio');
  expect(visit.refresh).toHaveBeenCalledOnce();
  await waitFor(() => expect(screen.queryByText('Il sondaggio è cambiato.')).toBeNull());
  expect(option(/Lunedì/)).toBeDisabled();
});

it('is read again when somebody else has voted', async () => {
  const getPoll = vi.fn(() => voted);
  const { service, show } = showPoll({ getPoll });
  await screen.findByText(/^3 voti/);
  getPoll.mockReturnValue({ ...voted, counts: [2, 2], total: 4 });
  // The post arrives with other `poll_votes`, and that is what makes the poll ask `getPoll` again.
  show(<PostPoll post={{ ...samplePost, poll_votes: { 0: 2, 1: 2 } }} service={service} />);
  expect(await screen.findByText(/^4 voti/)).toBeVisible();
});

it('says that a vote failed although the poll was read again meanwhile', async () => {
  // Keeps the vote's reply open, so that the test can let the new reading finish first and reject
  // the vote afterwards.
  const reply = Promise.withResolvers<object>();
  const getPoll = vi.fn(() => voted);
  const { service, show } = showPoll({ getPoll, votePoll: () => reply.promise });
  await ready();
  await userEvent.click(option(/Martedì/));
  getPoll.mockReturnValue({ ...voted, counts: [2, 2], total: 4 });
  show(<PostPoll post={{ ...samplePost, poll_votes: { 0: 2, 1: 2 } }} service={service} />);
  await screen.findByText(/^4 voti/);
  // `act` lets the state updates after the rejection finish, so the message can be looked up at
  // once without waiting.
  await act(async () => reply.reject(createBackendError(503)));
  expect(screen.getByText('Voto non confermato. Riprova la stessa scelta.')).toBeVisible();
});
