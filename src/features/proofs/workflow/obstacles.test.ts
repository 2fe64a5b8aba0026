/*
 * Feeds unusable data to the reference and endorsement command builders and checks which advice
 * their refusals carry. Each table row gives a step, the data it meets and the text expected;
 * `refusalOf` turns the outcome of the build into one string to match.
 */
import { expect, it } from 'vitest';
import type { EndorsementList } from '../endorsements/endorsement.records.ts';
import {
  buildEndorsementCommand,
  type EndorsementChoice,
} from '../endorsements/endorsementCommands.records.ts';
import type { ReferencesData } from '../references/reference.records.ts';
import {
  buildReferenceCommand,
  type ReferenceChoice,
} from '../references/referenceCommands.records.ts';
import { adviceOf } from './workflow.records.ts';

/**
 * A build that goes through returns as `built {…}`, which matches none of the expected texts, so
 * the failing test shows the command that was made.
 */
function refusalOf(build: () => unknown): string {
  try {
    return `built ${JSON.stringify(build())}`;
  } catch (refusal) {
    // An error without advice gets the general text of `adviceOf`, so a crash over a malformed row
    // cannot pass for the expected refusal.
    return adviceOf(refusal);
  }
}

const author = { context_type: 'worker', context_id: 'w2', reference_revision: 1 };
const requested = {
  ...{ id: 'r1', revision: 1, status: 'requested', is_verified_relationship: true },
  author,
};
const ask = { action: 'request', author_context_type: 'worker', author_context_id: 'w2' };

it.each([
  ['decline', [], 'Questa referenza non è più disponibile.'],
  ['decline', [{ ...requested, status: 'submitted' }], /già stata aggiornata/],
  ['decline', [{ ...requested, is_verified_relationship: false }], /^Non siete più collegati/],
  ['request', [], /^Non siete più collegati/],
  ['request', [{ ...author, reference_status: 'requested' }], /^Hai già chiesto/],
])('says why a reference cannot take the step "%s" (%j)', (action, rows, text) => {
  // The rows are references for `decline` and authors for `request`; filling both lists spares the
  // table a column.
  const data = { to_write: rows, received: [], eligible_authors: rows };
  const choice = action === 'request' ? ask : { action, reference_id: 'r1' };
  expect(
    refusalOf(() =>
      buildReferenceCommand(data as unknown as ReferencesData, choice as ReferenceChoice),
    ),
  ).toMatch(text);
});

const company = { context_type: 'company', context_id: 'c1' };
/**
 * Lacks the two flags of `sourced`: the revoked row goes without them and still expects the text
 * about its status.
 */
const pending = { id: 'e1', revision: 1, status: 'pending', skill_key: 'haccp', author: company };
const sourced = { skill_current: true, is_verified_relationship: true };
const create = { action: 'create', skill_key: 'haccp', comment: '' };
const approve = {
  action: 'moderate',
  decision: 'approved',
  is_public: false,
  endorsement_id: 'e1',
};

it.each([
  [create, [], [], 'Questa competenza non è più nel profilo.'],
  [create, ['haccp'], [pending], 'Hai già confermato questa competenza.'],
  [approve, [], [], 'Questa conferma non è più disponibile.'],
  [approve, [], [{ ...pending, status: 'revoked' }], /già stata aggiornata/],
  [approve, [], [{ ...pending, ...sourced, skill_current: false }], /^La competenza non è più/],
  [
    approve,
    [],
    [{ ...pending, ...sourced, is_verified_relationship: false }],
    /azienda è in pausa/,
  ],
])('says why an endorsement cannot take a step: %j with %j and %j', (choice, keys, rows, text) => {
  // `choice === create` compares by identity, which works because the table passes that very
  // object.
  const list = {
    mode: choice === create ? 'list_target' : 'list_incoming',
    skills: keys.map((skill_key) => ({ skill_key })),
    endorsements: rows,
  };
  expect(
    refusalOf(() =>
      buildEndorsementCommand(list as unknown as EndorsementList, choice as EndorsementChoice),
    ),
  ).toMatch(text);
});
