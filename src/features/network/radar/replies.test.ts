/*
 * Checks that replies about talents, signals, saved talents and matches are accepted when whole
 * and refused with the right code when one part is off. Each table starts from a reply that passes
 * and spreads a small change over it, so a refusal can be traced to that change alone. `verdict`
 * turns both outcomes into a string, which lets a table hold 'passes' and error codes in the same
 * column. The base reply must therefore stay valid, or the other rows prove nothing.
 */
import { describe, expect, it, vi } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import { errorCode } from '#core/data/errors.ts';
import { validateMatchPage } from '../matches/match.records.ts';
import { parsePipelineReceipt } from '../pipeline/pipeline.records.ts';
import { parseSignalPage, signalTimeline } from '../signals/signal.records.ts';
import { checkRadarPage, radarCalls } from './radar.records.ts';

// Replaces `console.warn` for the whole file, so warnings raised while replies are refused do not
// fill the test output.
vi.spyOn(console, 'warn').mockImplementation(() => {});

const company = { context_type: 'company', context_id: 'c1', opportunity_scope: 'career' } as const;
/**
 * Spread from `company`, with the context turned into the worker's own. `worker` below builds on
 * it, and its id repeats 'w1' because `checkRadarWorker` wants id and context to be equal.
 */
const sara = { ...company, context_type: 'worker', context_id: 'w1' } as const;
const lastPage = { ok: true, can_manage: true, has_more: false, next_cursor: null };
const id = '00000000-0000-4000-8000-000000000001';
const at = '2026-03-05T10:00:00.000Z';
const worker = {
  ...{ ...sara, id: 'w1', full_name: 'Sara Conti', available: true, categories: [] },
  technical_skills: [{ name: 'HACCP', level: null }],
};

/**
 * An error becomes its code, so a test fails on the wrong refusal as well as on a missing one.
 */
function verdict(check: () => unknown) {
  try {
    check();
    return 'passes';
  } catch (error) {
    return errorCode(error);
  }
}

describe('a page of talents', () => {
  const focus = { type: 'job', id: 'j1', revision: '1' } as const;
  const source = { type: 'portfolio', title: 'Menu', status: 'verified' };
  // One verified portfolio source with a basis chosen by the case. 'admin_review' is the basis
  // that fits a portfolio; 'human_test' belongs to practical tests.
  const evidence = (verification_basis: string) => ({
    state: 'available',
    skills: [{ name: 'HACCP', status: 'verified', sources: [{ ...source, verification_basis }] }],
  });
  // The label differs from the declared 'HACCP' in case and spacing, so the passing case also
  // proves that the two are matched through `plain`.
  const criterion = {
    kind: 'skill',
    label: ' haccp ',
    status: 'declared',
    evidence_status: 'verified',
  };
  const compared = {
    evidence: evidence('admin_review'),
    comparison: { focus, criteria: [criterion] },
  };
  // The change comes last and replaces whole members, so `comparison: undefined` really removes
  // the comparison from the worker.
  const one = (change: object) => ({ workers: [{ ...worker, ...compared, ...change }] });
  const shownFocus = {
    ...focus,
    opportunity_scope: 'career',
    title: '',
    categories: [],
    requirements: [],
  };
  const page = { ...company, ...lastPage, participation: 'active', identity_mode: 'visible' };
  // The evidence stays valid, since 'HACCP' is still declared once by exact name. The label now
  // fits two skills, so the recomputed status is 'unknown' against the claimed 'verified', and the
  // failure appears in the comparison.
  const twice = [...worker.technical_skills, { name: 'haccp', level: null }];

  // The codes show how far each reply got: envelope, focus, page, worker, evidence, comparison.
  // The cursor case names 'w2' although the last row is 'w1', and the paused case fails because a
  // worker is still listed.
  it.each([
    [{}, 'passes'],
    [{ context_id: 'c2' }, 'INVALID_RADAR_RESPONSE'],
    [{ focus: { ...shownFocus, revision: '2' } }, 'INVALID_RADAR_FOCUS_RECEIPT'],
    [{ participation: 'paused' }, 'INVALID_RADAR_PAGE'],
    [{ has_more: true, next_cursor: { context_id: 'c1', id: 'w2' } }, 'INVALID_RADAR_PAGE'],
    [one({ available: false }), 'INVALID_RADAR_WORKER'],
    [one({ evidence: null }), 'INVALID_RADAR_EVIDENCE'],
    [one({ evidence: evidence('human_test') }), 'INVALID_RADAR_EVIDENCE'],
    [one({ comparison: undefined }), 'INVALID_RADAR_COMPARISON'],
    [one({ technical_skills: twice }), 'INVALID_RADAR_COMPARISON'],
  ])('case %#: $1', (change, expected) => {
    const reply = { ...page, focus: shownFocus, ...one({}), ...change };
    expect(verdict(() => checkRadarPage(reply, { ...company, focus }))).toBe(expected);
  });

  // Refused before anything is sent: a worker's context, a blank context id, and a member `sort`
  // that the command does not know.
  it.each([sara, { ...company, context_id: ' ' }, { ...company, sort: 'score' }])(
    'is not asked for with %j',
    (command) => {
      const { request } = radarCalls.getCompanyRadarData;
      expect(outcomeOf(request, command)).toBe('400 INVALID_RADAR_SCOPE');
    },
  );
});

// The base signal names its company 'Azienda anonima' and nothing more. Another name, or a context
// id beside the right name, would give the company away, so both are refused. The last two cases
// change the type or the status and leave the rest of the signal as it was.
it.each([
  [{}, 'passes'],
  [{ company: { name: 'Casa Adige' } }, 'INVALID_SIGNAL_RECEIPT'],
  [{ company: { name: 'Azienda anonima', context_id: 'c1' } }, 'INVALID_SIGNAL_RECEIPT'],
  [{ signal_type: 'project_proposal' }, 'INVALID_SIGNAL_RECEIPT'],
  [{ status: 'accepted', accepted_at: at }, 'INVALID_SIGNAL_RECEIPT'],
])('an anonymous signal with %j: %s', (change, expected) => {
  const signal = {
    ...{ id, opportunity_scope: 'career', status: 'sent', revision: 1, sent_at: at },
    ...{ signal_type: 'soft_interest', identity_mode: 'anonymous' },
    company: { name: 'Azienda anonima' },
  };
  const reply = { ...sara, ...lastPage, signals: [{ ...signal, ...change }] };
  expect(verdict(() => parseSignalPage(reply, sara))).toBe(expected);
});

// Sent and viewed share one instant and archived is a day later, so archived leads. Simply
// reversing the steps would put viewed before sent; the expected order shows that a tie keeps sent
// first.
it('tells a signal newest first, and the same instant in the order of its steps', () => {
  const steps = signalTimeline({ sent_at: at, viewed_at: at, archived_at: '2026-03-06T10:00:00Z' });
  expect(steps.map(({ key }) => key)).toEqual(['archived_at', 'sent_at', 'viewed_at']);
});

// The first object changes the saved item and the second its note. A private note that is not the
// reader's own is refused, as is an item of company 'c2' in a reply to 'c1'.
it.each([
  [{}, {}, 'passes'],
  [{}, { mine: false }, 'INVALID_PIPELINE_RECEIPT'],
  [{ stage: 'rejected', decision_reason_code: 'position_filled' }, {}, 'INVALID_PIPELINE_RECEIPT'],
  [{ company_context_id: 'c2' }, {}, 'INVALID_PIPELINE_RECEIPT'],
])('a saved talent with %j and a private note with %j: %s', (ofItem, ofNote, expected) => {
  const sent = { ...company, talent_context_id: 'w1' };
  const item = { id, worker, company_context_id: 'c1', worker_profile_id: 'w1', revision: 1 };
  const note = { id, note: 'Brava', visibility: 'private', note_type: 'general', mine: true };
  const reply = {
    ...{ ...sent, ...lastPage, worker, participation: 'active', notes_has_more: false },
    pipeline: [
      { ...item, opportunity_scope: 'career', source: 'radar', stage: 'saved', ...ofItem },
    ],
    notes: [{ ...note, created_date: at, ...ofNote }],
  };
  expect(verdict(() => parsePipelineReceipt(reply, sent))).toBe(expected);
});

// The member `ai_reasoning` is refused even when null, so its mere presence is enough. The other
// two cases alter the interest or the application while the row's remaining flags stay as they
// were, which leaves a row that contradicts itself.
it.each([
  [{}, 'passes'],
  [{ ai_reasoning: null }, 'INVALID_MATCH_ROW'],
  [{ own_interest: true }, 'INVALID_MATCH_ROW'],
  [{ application_id: 'a1', application_status: 'in_attesa' }, 'INVALID_MATCH_ROW'],
])('a listed suggestion with %j: %s', (change, expected) => {
  const row = {
    ...{ id, opportunity_scope: 'career', match_score: 70, status: 'suggested', expires_at: at },
    ...{ worker_profile_id: 'w1', job_author_context_id: 'c1', job_request_id: 'j1' },
    ...{ own_interest: false, can_interest: true, can_propose: false, source_version: '1' },
    ...{ instant_apply_available: true, application_id: null, application_status: null },
    ...{ worker: sara, company, job: { id: 'j1', opportunity_scope: 'career', title: 'Cuoca' } },
  };
  const reply = {
    ...sara,
    ...lastPage,
    generation_available: false,
    matches: [{ ...row, ...change }],
  };
  expect(verdict(() => validateMatchPage(reply, sara))).toBe(expected);
});
