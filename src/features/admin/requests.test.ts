import { describe, expect, it } from 'vitest';
import { outcomeOf, version } from '#backend/operation.fixtures.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { manageEconomicTables } from './economics/economicRequests.records.ts';
import { openDataAddress } from './economics/openData.records.ts';
import { checkEconomicLevels } from './economics/levels.records.ts';
import { marketRequests } from './market/marketRequests.records.ts';
import { reviewModerationRequests } from './reviews/reviewRequests.records.ts';

const account = { expected_account_id: idOf(9).toUpperCase() };
const me = { ...account, context_type: 'worker', context_id: 'w1' };

describe('market intelligence', () => {
  const command = { ...me, request_id: idOf(1) };
  const known = { ...command, id: idOf(2), expected_revision: 1 };
  const wrong = '400 INVALID_MARKET_REQUEST';
  it.each<[keyof typeof marketRequests, object, unknown]>([
    ['getDashboard', me, { manage_market_intelligence: { action: 'dashboard', ...me } }],
    ['exportAudit', { ...me, request_id: idOf(1) }, wrong],
    [
      'execute',
      { ...command, action: 'remember', source_key: 'career:2026-03-05:7:3' },
      {
        manage_market_intelligence: {
          action: 'remember',
          ...command,
          source_key: 'career:2026-03-05:7:3',
        },
      },
    ],
    ['execute', { ...command, action: 'remember', source_key: 'career:oggi' }, wrong],
    ['execute', { ...known, action: 'simulate', planned_count: 0 }, wrong],
    ['execute', { ...known, action: 'approve', reason: 'toString' }, wrong],
    ['execute', { ...known, action: 'dashboard' }, wrong],
  ])('%s %j', (name, given, outcome) => {
    expect(outcomeOf(marketRequests[name], given)).toEqual(outcome);
  });
});

describe('moderation of reviews', () => {
  const decision = { ...me, review_id: idOf(1), command_id: idOf(2), expected_revision: version };
  const wrong = '400 INVALID_REVIEW_MODERATION_DECISION';
  const rejected = { ...decision, status: 'rejected', reason: 'offensive' };
  it.each<[keyof typeof reviewModerationRequests, object, unknown]>([
    [
      'decideReview',
      rejected,
      { manage_profile_review_moderation: { action: 'decide', ...rejected } },
    ],
    ['decideReview', { ...rejected, status: 'approved' }, wrong],
    ['decideReview', { ...rejected, status: 'pending', reason: undefined }, wrong],
    ['decideReview', { ...rejected, expected_revision: 1 }, wrong],
    ['getReview', { ...me, review_id: 'r1' }, '400 INVALID_REVIEW_MODERATION_ID'],
    ['listReviews', { ...me, limit: 21 }, '400 INVALID_REVIEW_MODERATION_LIST'],
    ['listReviews', { ...me, expected_account_id: 'a1' }, '400 INVALID_REVIEW_MODERATION_SCOPE'],
  ])('%s %j', (name, given, outcome) => {
    expect(outcomeOf(reviewModerationRequests[name], given)).toEqual(outcome);
  });
});

describe('economic tables', () => {
  const level = {
    level_code: 'A1',
    level_name: 'Operaio',
    minimum_hourly_gross: 0.01,
    valid_from: '2024-02-29',
  };
  const draft = {
    command_id: idOf(1),
    agreement_catalog_key: 'k',
    source_url: 'https://esempio.it/ccnl.pdf',
    levels: [level],
  };
  const create = { ...account, action: 'create', ...draft };
  const decision = {
    ...account,
    action: 'approve',
    command_id: idOf(1),
    batch_key: idOf(2),
    expected_revision: 1,
    review_notes: 'Verificato',
  };
  const wrong = '400 INVALID_CNEL_ECONOMIC_REQUEST';
  it.each<[object, unknown]>([
    [create, { 'cnel-economics': { action: 'create', ...draft } }],
    [
      { ...account, action: 'list', cursor: null },
      { 'cnel-economics': { action: 'list', cursor: null } },
    ],
    [{ ...account, action: 'list', limit: 101 }, wrong],
    [{ ...account, action: 'preview', batch_key: idOf(2), command_id: idOf(1) }, wrong],
    [{ ...account, action: 'preview', batch_key: idOf(2).replace('-4', '-7') }, wrong],
    [{ ...create, source_url: 'http://esempio.it' }, wrong],
    [{ ...create, agreement_catalog_key: 'k'.repeat(181) }, wrong],
    [{ ...create, notes: 'n'.repeat(2001) }, wrong],
    [{ ...create, levels: [{ ...level, level_name: `Operaio${' '.repeat(262_144)}` }] }, wrong],
    [decision, wrong],
    [{ ...decision, confirmation: 'approva' }, wrong],
    [{ ...decision, action: 'reject', review_notes: ' ' }, wrong],
    [{ ...decision, action: 'discard', expected_revision: 0 }, wrong],
    [{ ...account, action: 'publish' }, wrong],
  ])('%# %.200j', (given, outcome) => {
    expect(outcomeOf(manageEconomicTables, given)).toEqual(outcome);
  });

  const year = { ...level, valid_from: '2025-01-01' };
  it.each<[string, boolean, object[]]>([
    ['one code from two days on', true, [level, { ...year, valid_to: '2025-01-01' }]],
    ['one code in two letter cases', false, [level, { ...level, level_code: 'a1' }]],
    ['a day that never was', false, [{ ...level, valid_from: '2023-02-29' }]],
    ['an end before its beginning', false, [{ ...year, valid_to: '2024-12-31' }]],
    ['no pay at all', false, [{ ...level, minimum_hourly_gross: null, weekly_hours: 40 }]],
    ['too much pay', false, [{ ...level, minimum_annual_gross: 100_000_001 }]],
    ['half a month', false, [{ ...level, monthly_payments: 12.5 }]],
    ['a colon in a code', false, [{ ...level, level_code: 'A:1' }]],
    ['a member more', false, [{ ...level, note: '' }]],
  ])('levels with %s: %s', (_what, fits, levels) => {
    const refusal = { status: 400, message: 'Dati della revisione non validi.' };
    const check = () => checkEconomicLevels(levels);
    if (fits) expect(check()).toEqual(levels);
    else expect(check).toThrow(expect.objectContaining(refusal));
  });
});

it('open data of the labour council is looked up on the host that the build names', () => {
  const address = openDataAddress('ARCHIVIO_CORRENTE', { CNEL_API_ORIGIN: 'https://council.test' });
  expect(address).toBe(
    'https://council.test/ricerca-api/ricerca/pubblica/open-data?type=ARCHIVIO_CORRENTE',
  );
  expect(openDataAddress('ARCHIVIO_CORRENTE', {})).toBeNull();
});
