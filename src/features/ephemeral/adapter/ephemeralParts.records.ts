/*
 * Holds the building blocks from which the requests for stories and Reels are put together. Each
 * request goes through `request`, which adds the context and the account; `command` adds a
 * command_id on top, and `content` and `interaction` add an action to that. Reads and blocks use
 * `request` directly and so ask for no command_id. All refusals made here share one code.
 */
import { account, context, passed } from '#backend/commandParts.records.ts';
import {
  always,
  given,
  needed,
  type Part,
  part,
  rpc,
  together,
  unsent,
} from '#backend/operation.records.ts';
import {
  characters,
  contextType,
  count,
  ephemeralId,
  flag,
  integer,
  nullable,
  oneOf,
  type Rule,
  text,
} from '#core/data/exact.ts';
import { normalizeEphemeralPatch } from './ephemeralPatch.records.ts';
import type { EphemeralKind } from './presentation.records.ts';

export const refusal = 'INVALID_EPHEMERAL_REQUEST';
export const must = (name: string, rule: Rule<unknown>) => needed(name, rule, refusal);
export const may = (name: string, rule: Rule<unknown>) => given(name, rule, refusal);
export const id = (name: string) => must(name, ephemeralId);

/**
 * The same rule serves the acting context and the target, so both ids keep to 1 to 120 characters.
 */
const contextId = characters(1, 120);
export const target = [
  must('target_context_type', contextType),
  must('target_context_id', contextId),
];

export const request = (name: string, ...parts: readonly Part[]) =>
  rpc(name, refusal, [...context(refusal, contextId), account(refusal, ephemeralId), ...parts]);
/** Sent again, it is known by its id. */
export const command = (name: string, ...parts: readonly Part[]) =>
  request(name, id('command_id'), ...parts);

/**
 * The limit runs from 1 to 50. The caller brings the rule for the cursor, as lists differ in what
 * they accept there.
 */
export const page = (cursor: Rule<unknown>) => [
  may('limit', integer(1, 50)),
  may('cursor', nullable(cursor)),
];

/**
 * A `kind` from the caller is accepted but not sent, so that the fixed one wins: asking for
 * stories with kind 'reel' still reads stories. The two target members come together or not at
 * all.
 */
export const read = (kind: EphemeralKind, action: string, ...parts: readonly Part[]) =>
  request(
    'get_ephemeral_content',
    unsent(passed('kind')),
    always({ action, kind }),
    may('id', nullable(ephemeralId)),
    together(...target),
    ...page(text(1, 2048)),
    passed('include_archived'),
    ...parts,
  );

export const content = (action: string, ...parts: readonly Part[]) =>
  command('manage_ephemeral_content', always({ action }), ...parts);
/** Something that the person has seen in this revision. */
export const known = [id('id'), must('expected_revision', integer(1))];
export const patch = (kind: EphemeralKind) =>
  part(['patch'], (given) => ({ patch: normalizeEphemeralPatch(given.patch, kind) }));
/**
 * The caller may leave `kind` out, but naming the other one is refused. It is sent in either case.
 */
export const createDraft = (kind: EphemeralKind) =>
  content(
    'create_draft',
    id('request_id'),
    may('kind', oneOf(kind)),
    always({ kind }),
    patch(kind),
  );

/** Names the state that is wanted. */
const interaction = (action: string, wanted: Rule<boolean> = flag) =>
  command(
    'manage_ephemeral_interaction',
    always({ action }),
    id('id'),
    must('active', wanted),
    must('expected_revision', count),
  );
/**
 * A revision of 0 is accepted here, unlike in `known`, which begins at 1.
 */
export const like = interaction('like');
/**
 * A view cannot be taken back: `active: false` is refused.
 */
export const view = interaction('view', oneOf(true));
export const notInterested = interaction('not_interested');

export const ephemeralReportReasons = ['spam', 'abuse', 'privacy', 'other'] as const;
export const report = command(
  'report_ephemeral_content',
  id('content_id'),
  may('comment_id', nullable(ephemeralId)),
  must('reason', oneOf(...ephemeralReportReasons)),
  may('details', characters(0, 1000)),
);

export const block = request(
  'manage_context_block',
  always({ action: 'block' }),
  ...target,
  must('source_type', oneOf('story', 'flash_reel_comment')),
  id('source_id'),
  passed('reason'),
);
