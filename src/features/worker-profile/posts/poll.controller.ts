/*
 * Reads the poll of one post and sends the visitor's vote on it. The last accepted state comes
 * from a read or from the reply to a vote, and the snapshot joins it with the status of the vote
 * command. Reads and votes are kept in order: no read starts while a vote is being sent, and a
 * vote sets aside any read under way, so older results do not replace newer ones.
 */
import { createLatest } from '#core/data/currency.ts';
import { createHeldCommand } from '#core/data/heldCommand.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { ProfilePollBinding } from '#features/posts/interactions/profileInteraction.records.ts';
import {
  derivedFrom,
  isForbidden,
  isRefusal,
  type PostBinding,
  statusOf,
} from './binding.controller.ts';
import type { ProfilePollState, VoteCommand } from './receipts.records.ts';

interface Reading {
  status: 'idle' | 'loading' | 'ready' | 'error';
  /**
   * The last full state from a read or a vote; null until the first one and after a failure that
   * discards it.
   */
  accepted: ProfilePollState | null;
  /**
   * Set only together with the error status; it then counts as a forbidden vote.
   */
  isForbidden?: boolean;
}

/** The poll of one post, its own or that of the post it reposts, and the visitor's vote on it. */
export function createProfilePollController({ posts, stream, post, canAct }: PostBinding) {
  const reading = createSnapshot<Reading>({ status: 'idle', accepted: null });
  const latest = createLatest();
  let opened = false;
  const vote = createHeldCommand<VoteCommand, ProfilePollState>({
    send: (command) => posts.vote(post, command),
    isRefusal,
    onSettled(outcome) {
      // The reply to a vote is a complete poll state, so no further read is needed to show the
      // results.
      if (outcome.end === 'done') reading.publish({ status: 'ready', accepted: outcome.reply });
      else if (outcome.end === 'refused' && isForbidden(outcome.error)) void stream.refresh();
    },
  });

  async function read(): Promise<void> {
    if (vote.sending) return;
    const isLatest = latest.begin();
    // Loading is shown only when there is nothing to show yet; a re-read leaves the known results
    // in place.
    if (!reading.getSnapshot().accepted) reading.publish({ status: 'loading', accepted: null });
    try {
      const accepted = await posts.readPoll(post);
      if (!isLatest()) return;
      reading.publish({ status: 'ready', accepted });
      // A fresh read shows where the visitor's vote stands, so a vote that was uncertain or in
      // conflict is let go and voting is open again.
      vote.dismiss();
    } catch (error) {
      // Accepted results survive an error that is not definitive. A definitive one, or any failure
      // before the first success, publishes the error and no poll.
      if (!isLatest() || (reading.getSnapshot().accepted && !isDefinitiveError(error))) return;
      reading.publish({ status: 'error', accepted: null, isForbidden: isForbidden(error) });
    }
  }

  const stopListening = stream.onReread(() => {
    if (opened) void read();
  });

  const store = derivedFrom([reading, vote], () => {
    const { status, accepted, isForbidden } = reading.getSnapshot();
    // A forbidden read outranks the state of the vote command and takes away can_vote. A rejected
    // vote is reported as idle, so another option can be chosen.
    const voting = isForbidden ? 'forbidden' : statusOf(vote.getSnapshot());
    return {
      status,
      mutation_status: voting === 'rejected' ? ('idle' as const) : voting,
      poll: accepted?.poll ?? null,
      counts: accepted?.counts ?? null,
      total: accepted?.total ?? null,
      viewer_option: accepted?.viewer_option ?? null,
      results_visible: accepted?.results_visible === true,
      can_vote: accepted?.can_vote === true && voting !== 'forbidden',
    };
  });

  async function send(attempt: () => ReturnType<typeof vote.repeat>): Promise<boolean> {
    if (!canAct()) return false;
    // Results that are being read may be older than this vote.
    latest.retire();
    return (await attempt()).end === 'done';
  }

  const controller: ProfilePollBinding = {
    ...store,
    open() {
      // Only the change from closed to open reads; opening again without closing does nothing.
      if (!opened) void read();
      opened = true;
    },
    /** Results and an unconfirmed vote stay: the next opening reads again. */
    close() {
      opened = false;
    },
    /** The author may have replaced the poll, and only the stream brings the new one. */
    refresh: async () => (await stream.refresh()) || read(),
    async requestDesired(option_index) {
      const { accepted } = reading.getSnapshot();
      const isFree = store.getSnapshot().mutation_status === 'idle';
      // With three options the indexes 0 to 2 pass, while 3 finds no option and returns false
      // before anything is sent.
      if (!isFree || !accepted?.can_vote || !accepted.poll.options[option_index]) return false;
      // The ids, grant and revision come from the accepted state and not from the post, so the
      // vote refers to the very poll that the visitor saw.
      const { post_id, poll_key, grant_epoch, revision: expected_revision } = accepted;
      const command = { post_id, poll_key, grant_epoch, expected_revision, option_index };
      return send(() => vote.give({ ...command, mutation_id: crypto.randomUUID() }));
    },
    // Sends the held vote again instead of building one with a new mutation_id.
    retry: () => send(vote.repeat),
  };
  return Object.freeze({
    ...controller,
    dispose() {
      stopListening();
      latest.retire();
      vote.dispose();
    },
  });
}
