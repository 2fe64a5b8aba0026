/*
 * Builds the requests with which people report a post or a comment, and with which moderators read
 * their queues and decide on single items. Names that callers use are looked up in tables, the
 * parts handed to rpc put the body together from the result, and an unknown name ends in a 400
 * error. Reporting and listing are fixed operations, while decisionOn makes a new one for each
 * call, because the id and the status reach it as arguments and not inside the command.
 */
import {
  always,
  check,
  given,
  needed,
  type Operation,
  part,
  together,
} from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { also, integer, oneOf, text } from '#core/data/exact.ts';
import { characterCount } from '#core/data/guards.ts';
import { actor, id, page, rpc } from './postParts.records.ts';
import { requirePostUuid } from './postCommands.records.ts';

/**
 * 'other' has to stay last: decisionReasons cuts off the final entry and puts 'other' at its own
 * end.
 */
export const reportReasons = [
  'spam',
  'scam',
  'harassment',
  'hate_or_abuse',
  'sexual_content',
  'violence_or_threats',
  'privacy',
  'misinformation',
  'other',
] as const;
const knownReasons = new Set<unknown>(reportReasons);

/** Other names under which a caller may give the reason. */
const reasonAliases = new Map<unknown, (typeof reportReasons)[number]>([
  [undefined, 'other'],
  ['inappropriate', 'other'],
  ['inappropriate_comment', 'other'],
  ['generic', 'other'],
  ['false_info', 'misinformation'],
  ['false_information', 'misinformation'],
  ['abuse', 'hate_or_abuse'],
  ['hate', 'hate_or_abuse'],
  ['threats', 'violence_or_threats'],
]);

const details = also(text(), (words) => characterCount(words) <= 1000);

const report = (content_type: 'post' | 'comment', ...names: string[]) =>
  rpc(
    'report_post_content',
    [
      part(['reason'], (command) => {
        // 'hate' becomes 'hate_or_abuse' and a missing reason becomes 'other', while 'spam' has no
        // alias and stays as it is. Null has no alias either, so the next test refuses it.
        const reason = reasonAliases.get(command.reason) ?? command.reason;
        if (!knownReasons.has(reason)) throw createBackendError(400, 'INVALID_REPORT_REASON');
        return { reason };
      }),
      given('details', details, 'INVALID_REPORT_REASON'),
      actor('reporter_'),
      always({ content_type }),
      id('content_id', ...names),
    ],
    { refusal: 'INVALID_REPORT_FIELDS' },
  );

export const decisionReasons = [
  'compliant',
  ...reportReasons.slice(0, -1),
  'no_violation',
  'insufficient_information',
  'other',
] as const;

/**
 * A missing queue means the pending posts; null is not a key here and is refused.
 */
const queues = new Map<unknown, string>([
  [undefined, 'list_pending'],
  ['posts', 'list_pending'],
  ['reports', 'list_reports'],
]);

export const moderation = {
  reportPost: report('post', 'post_id'),
  reportComment: report('comment', 'comment_id', 'commentId'),
  listPending: rpc(
    'manage_post_moderation',
    [
      part(['queue'], ({ queue }) => {
        const action = queues.get(queue);
        if (!action) throw createBackendError(400, 'INVALID_MODERATION_QUEUE');
        return { action };
      }),
      ...page('MODERATION', 100),
    ],
    { refusal: 'INVALID_MODERATION_FIELDS' },
  ),
} satisfies Record<string, Operation>;

/**
 * The target decides which statuses may be given: 'approved' fits a post, but for a report it is
 * refused. A command without a target is about a post.
 */
const decisions = new Map<unknown, { action: string; statuses: readonly string[] }>([
  ['post', { action: 'set_post_status', statuses: ['approved', 'rejected'] }],
  ['report', { action: 'review_report', statuses: ['reviewed', 'dismissed', 'actioned'] }],
]);
const revision = integer(1, 2_147_483_645);

/** The operation that gives one post or report its new status. */
export const decisionOn = (itemId: string, status: string): Operation =>
  rpc(
    'manage_post_moderation',
    [
      part(['target'], ({ target = 'post' }) => {
        const decision = decisions.get(target);
        // An unknown target leaves decision undefined, which fails here too, so the return below
        // can read its action.
        if (!decision?.statuses.includes(status)) {
          throw createBackendError(400, 'INVALID_MODERATION_STATUS');
        }
        return { action: decision.action, status };
      }),
      needed('expected_revision', revision, 'MODERATION_REVISION_REQUIRED'),
      part([], () => ({ id: requirePostUuid(itemId) })),
      given('expected_content_revision', revision, 'INVALID_CONTENT_REVISION'),
      check(
        (sent) => sent.expected_content_revision === undefined || status === 'actioned',
        'INVALID_CONTENT_REVISION',
      ),
      // A decision travels with its id, by which the backend knows a repeated one.
      together(
        needed('decision_reason', oneOf(...decisionReasons), 'MODERATION_REASON_REQUIRED'),
        id('command_id'),
      ),
    ],
    { refusal: 'INVALID_MODERATION_FIELDS' },
  );
