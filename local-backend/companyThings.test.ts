/*
 * Checks that what belongs to a company opens for its team, with less for a viewer, and for nobody
 * outside. The code before the tests makes a private post, a draft and a private note, then
 * collects the ids of these and of older things. Each case pairs such an id with a procedure and a
 * payload, and the lists `reads`, `closed` and `writes` part the cases by who may do them. The
 * tests ask the same cases as different people and share one backend.
 */
import { describe, expect, it, vi } from 'vitest';
import { localPublishableKey } from './core/project.ts';
import { newId } from './core/tools.ts';
import { block } from './domain/network.ts';
import { demoAccountId } from './seed/people.ts';
import { openTestBackend } from './testing.ts';
import { personIn, picture } from './wholeLife/actor.fixtures.ts';
import { type Case, openAsking } from './wholeLife/asking.fixtures.ts';
import { commonCases } from './wholeLife/cases.fixtures.ts';
import { readCommands } from './wholeLife/commands.fixtures.ts';
import { ferrerosHoldings } from './wholeLife/holdings.fixtures.ts';
import { isForCompanies, tryAll } from './wholeLife/trying.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

// It has to be in place before any module loads the real rules, which Vitest sees to by moving the
// call to the top.
vi.mock('#core/data/exact.ts', async (load) => {
  const { notingRules } = await import('./wholeLife/commands.fixtures.ts');
  return notingRules(await load());
});
const commands = (await readCommands()).filter(isForCompanies);

// One backend serves all cases, since nobody may change anything.
const backend = await openTestBackend();
const { db } = backend;
const life = await liveWholeLife(backend);
const { luca, ferrero } = life;

const patch = { content: 'Bozza del listino', privacy: 'private' };
const created = await ferrero.act('manage_post', { action: 'create', request_id: newId(), patch });
const story = { action: 'create_draft', kind: 'story', request_id: newId(), command_id: newId() };
/**
 * The file must be there first, since the draft names it in `media_ids`. Both ids become cases of
 * their own.
 */
const media = await ferrero.upload('ephemeral-media', { purpose: 'primary' }, picture());
const draft = await ferrero.act('manage_ephemeral_content', {
  ...story,
  patch: { media_ids: [media] },
});
/**
 * Shared by the listing, the note and the last look at the notes, so that all three mean the same
 * selection.
 */
const talent = { opportunity_scope: 'career', talent_context_id: luca.id };
/**
 * Listed first because the note must hand back the revision of the entry it belongs to.
 */
const { pipeline } = await ferrero.act('manage_company_talent_pipeline', {
  action: 'list',
  ...talent,
});
await ferrero.act('manage_company_talent_pipeline', {
  ...{
    ...talent,
    action: 'note',
    note: 'Solo per Marco',
    visibility: 'private',
    note_type: 'general',
  },
  ...{ client_request_id: newId(), expected_revision: pipeline[0].revision },
});

// Elena has no company left through which she would be somebody else.
const elena = personIn(backend, 'elena', 'elenamarchetti');
db.run('DELETE FROM company_member WHERE account_id = ?', demoAccountId('elena'));
// The company makes this block, after the membership is gone, so that the block is what stands
// between the two.
backend.command((tools) => block(tools, ferrero.party, elena.party));

const { asker, ask, askInVain, openedFor, everything } = openAsking(backend);
const recruiter = asker('marco', 'ferrerolegno');
const viewer = asker('irina', 'ferrerolegno');
/** Nadia was of the team once. */
const former = asker('nadia', 'nadiasanna');
/**
 * The first two keep the recruiter's context and change only the token: naming the company in a
 * payload must not be enough without a session of a present member.
 */
const outsiders = {
  'a stranger': { ...recruiter, token: localPublishableKey },
  'a removed member who still names the company': { ...recruiter, token: former.token },
  'a removed member': former,
  'a blocked person': asker('elena', 'elenamarchetti'),
};

/**
 * The company's id always fills the first placeholder, so a condition must name the company's
 * column before that of the other party.
 */
const its = (table: string, where: string, ...more: string[]) =>
  db.get<{ id: string }>(`SELECT id FROM ${table} WHERE ${where}`, ferrero.id, ...more)!.id;
/** Neither Nadia nor Elena has part in what the company shares with Luca. */
const withLuca = (table: string, where: string) => its(table, where, luca.id);
const conversation = db.get<{ id: string }>(
  'SELECT conversation_id AS id FROM chat_side WHERE context_id = ? AND other_id = ?',
  ferrero.id,
  luca.id,
)!.id;
// The spread copies in `outsiders` share this `own` object, so those who pose as the recruiter
// name the conversation too.
recruiter.own.chat = conversation;
viewer.own.chat = conversation;
const company = ferrero.id;
const common = commonCases({
  conversation,
  message: withLuca('chat_message', `author_id IN (?, ?) AND conversation_id = '${conversation}'`),
  post: created.post.id,
  draft: draft.id,
  draftFile: media,
  application: withLuca('job_application', 'job_author_id = ? AND applicant_id = ?'),
  agreement: withLuca('work_agreement', 'employer_id = ? AND worker_id = ?'),
  job: its('job_request', "author_id = ? AND status = 'aperta'"),
  event: its('agenda_event', 'context_id = ?'),
});

/**
 * A case is a title, an id, a procedure and a payload in which `{id}` marks the place of that id.
 * The verification must stay last, because a test below takes it with `at(-1)`.
 */
const reads: Case[] = [
  ...common.reads,
  ['management', company, 'get_company_management', { companyId: '{id}' }],
  ['team', company, 'manage_company_members', { companyId: '{id}', action: 'list' }],
  ['projects', company, 'manage_company_projects', { companyId: '{id}', action: 'list' }],
  ['requests', company, 'manage_company_inbound_requests', { companyId: '{id}', action: 'list' }],
  ['verification', company, 'manage_company_verification', { companyId: '{id}', action: 'latest' }],
];
/** For those who act for the company, not for its viewer. */
const closed: Case[] = [
  ...common.drafts,
  ['figures', company, 'get_company_analytics', { companyId: '{id}' }],
  ['report', company, 'get_company_intelligence_data', { companyId: '{id}' }],
];
const writes: Case[] = [
  ...common.writes,
  [
    'rename the company',
    company,
    'update_company_profile',
    { companyId: '{id}', patch: { name: 'Mia' } },
  ],
  [
    'join the team',
    company,
    'manage_company_members',
    { companyId: '{id}', action: 'add', userId: demoAccountId('nadia'), role: 'admin' },
  ],
];
const logo = its('media_asset', 'id = (SELECT logo_asset_id FROM company WHERE id = ?)');

it('asks whose thing it is, with every action that takes an id', async () => {
  const people = {
    owner: asker('giulia', 'ferrerolegno'),
    stranger: asker('davide', 'fornovesuvio'),
    blocked: outsiders['a blocked person'],
  };
  // The commands are tried with the ids of what the company holds, not only with the hand-written
  // cases below.
  const holdings = await ferrerosHoldings(backend, life);
  expect(tryAll(backend, commands, people, holdings)).toEqual([]);
  // Thousands of commands: seconds, and on a busy machine many.
}, 120_000);

describe('what is a company’s', () => {
  it.each([...reads, ...closed])('%s: opens for its team alone', async (...one) => {
    // Shows that the case works at all; otherwise a wrong payload would keep outsiders out just as
    // well.
    expect(await ask(recruiter, one)).toMatchObject({ status: 200 });
    expect(await openedFor(outsiders, one)).toEqual([]);
  });

  it.each(writes)('%s: nobody else can, nor its viewer', async (...one) => {
    // What outsiders are told is left open here. What counts is that the state after their tries
    // and the viewer's equals the state before.
    const before = everything();
    await openedFor(outsiders, one);
    expect((await ask(viewer, one)).status).toBe(403);
    // Compared outside `expect`, so a failure prints `false` and not the whole state.
    expect(everything() === before).toBe(true);
  });

  it('its viewer reads along, but no drafts, figures, legal data and notes of others', async () => {
    for (const one of reads) expect(await ask(viewer, one)).toMatchObject({ status: 200 });
    for (const one of closed) expect([403, 404]).toContain((await ask(viewer, one)).status);
    const legal = await ask(viewer, reads.at(-1)!);
    // Searched in the raw text, so the member is found at whatever depth it might stand.
    expect(legal.text).not.toContain('legal_name');
    const selection: Case = [
      'notes',
      luca.id,
      'manage_company_talent_pipeline',
      { action: 'list', ...talent },
    ];
    // The recruiter must see the note first, or its absence for the viewer would prove nothing.
    expect((await ask(recruiter, selection)).text).toContain('Solo per Marco');
    expect((await ask(viewer, selection)).text).not.toContain('Solo per Marco');
  });

  it('one company learns nothing of another’s pictures', async () => {
    const rival = asker('davide', 'fornovesuvio');
    const one: Case = ['logo', logo, 'company-profile-assets', { action: 'delete', id: '{id}' }];
    // The status is that of an ordinary answer: a 403 would tell the rival that the id belongs to
    // somebody.
    expect(await askInVain(rival, one)).toBe(200);
  });
});
