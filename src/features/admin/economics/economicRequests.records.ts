/*
 * Declares which requests about pay tables can be made, one per action, and how each reply is
 * read. A request joins an account part with rules for its own fields, and those that change a
 * table also carry a command id. `economicCalls` then pairs that description with a reply check
 * for each action, and the service type used by the controller is derived from those calls.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { account } from '#backend/commandParts.records.ts';
import { byAction, edge, given, needed, type Part, part } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { also, ephemeralId, integer, nullable, oneOf, type Rule, text } from '#core/data/exact.ts';
import { byteCount } from '#core/data/guards.ts';
import {
  checkCnelEconomicsReply,
  documentAddress,
  economicReplies,
  type EconomicCommand,
  mostCommandBytes,
} from './batch.records.ts';
import { checkEconomicLevels } from './levels.records.ts';

const refusal = 'INVALID_CNEL_ECONOMIC_REQUEST';
const must = (name: string, rule: Rule<unknown>) => needed(name, rule, refusal);
const may = (name: string, rule: Rule<unknown>) => given(name, rule, refusal);

const request = (...parts: readonly Part[]) =>
  edge('cnel-economics', refusal, [account(refusal, ephemeralId), ...parts]);
/** Sent again, it is known by its id. */
const command = (...parts: readonly Part[]) => request(must('command_id', ephemeralId), ...parts);

const table = must('batch_key', ephemeralId);
/**
 * The revision tells on which reading of the table the command was based; it counts from 1.
 */
const tableAsRead = [table, must('expected_revision', integer(1))];
const levels = part(['levels'], (command) => {
  const checked = checkEconomicLevels(command.levels);
  // The cap weighs the serialized levels alone, so a list that keeps its own rules can still be
  // refused here for its size.
  if (byteCount(JSON.stringify(checked)) > mostCommandBytes) throw createBackendError(400, refusal);
  return { levels: checked };
});
/**
 * Reject and discard use these parts as they are; approve copies them and adds its confirmation
 * word.
 */
const review = command(...tableAsRead, must('review_notes', text(1, 2000, /\S/)));

/** Tables of least pay are drafted by hand from an agreement's document, then decided upon. */
export const manageEconomicTables = byAction(
  {
    list: request(may('limit', integer(1, 100)), may('cursor', nullable(ephemeralId))),
    preview: request(table),
    create: command(
      must('agreement_catalog_key', text(1, 180)),
      must(
        'source_url',
        also(documentAddress, (address) => address.length <= 1200),
      ),
      levels,
      may('notes', text(0, 2000)),
    ),
    save: command(...tableAsRead, levels),
    reject: review,
    discard: review,
    approve: { ...review, parts: [...review.parts, must('confirmation', oneOf('APPROVA'))] },
  },
  refusal,
);

export type CnelEconomicRequest =
  | { action: 'list'; limit?: number; cursor?: string | null }
  | { action: 'preview'; batch_key: string }
  | EconomicCommand;

/**
 * Replies are held to the same address rule as a new table. The limit of 1200 characters is set on
 * the request alone.
 */
const { pageReply, tableReply } = economicReplies(documentAddress);
const oneTable = (data: unknown) => checkCnelEconomicsReply(tableReply, data);

export const economicCalls = {
  manageEconomicTables: call<CnelEconomicRequest>(manageEconomicTables).readsByAction({
    list: (data) => checkCnelEconomicsReply(pageReply, data),
    preview: oneTable,
    create: oneTable,
    save: oneTable,
    reject: oneTable,
    discard: oneTable,
    approve: oneTable,
  }),
};
export type CnelEconomicsService = Operations<typeof economicCalls>;
