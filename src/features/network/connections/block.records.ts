/*
 * Describes the call that sets or lifts a block: how a BlockCommand becomes the arguments of
 * manage_context_block, and which reply counts as valid.
 */
import { call } from '#backend/call.records.ts';
import { context, passed } from '#backend/commandParts.records.ts';
import { check, needed, part, rpc, together } from '#backend/operation.records.ts';
import { contextIdText, contextType, having, ifGiven, oneOf, text } from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { Target } from './connection.records.ts';

/** A block in a chat may name the conversation, as `source_id`, in place of the target. */
export interface BlockCommand extends ProfileTarget, Partial<Target> {
  action?: 'block' | 'unblock' | 'remove' | 'inactive';
  reason?: string;
  source_type?: string;
  source_id?: string;
}

/**
 * A reply may leave out success, but if it is given it must be true.
 */
export const blockReply = having({ success: ifGiven(oneOf(true)) });

const noTarget = 'TARGET_CONTEXT_REQUIRED';
/**
 * All three are sent as 'unblock'; anything else, a missing action included, is sent as 'block'.
 */
const lifts = oneOf('unblock', 'remove', 'inactive');
const isGiven = text(1, 120, /\S/);

export const targetParts = [
  needed('target_context_type', contextType, noTarget),
  needed('target_context_id', contextIdText, noTarget),
];

/**
 * The final check looks at the values to be sent, defaults included. A source_id alone gets the
 * source type 'profile' and fails with noTarget; with 'chat' it passes.
 */
export const blockOperation = rpc('manage_context_block', 'INVALID_CONTEXT', [
  ...context('INVALID_CONTEXT'),
  part(['action', 'reason', 'source_type'], ({ action, reason, source_type }) => ({
    action: lifts(action) ? 'unblock' : 'block',
    reason: reason ?? 'user_choice',
    source_type: source_type ?? 'profile',
  })),
  together(...targetParts),
  passed('source_id'),
  check(
    (sent) =>
      'target_context_id' in sent || (sent.source_type === 'chat' && isGiven(sent.source_id)),
    noTarget,
  ),
]);

export const blockCalls = {
  updateContextBlock: call<BlockCommand>(blockOperation).replies(blockReply, 'INVALID_BLOCK_REPLY'),
};
