import { describe, expect, it } from 'vitest';
import { localPublishableKey } from './core/project.ts';
import { block } from './domain/network.ts';
import { demoAccountId } from './seed/people.ts';
import { openTestBackend } from './testing.ts';
import { personIn, picture } from './wholeLife/actor.fixtures.ts';
import { type Case, looking, once, openAsking } from './wholeLife/asking.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

// One backend serves all cases, since nobody may change anything.
const backend = await openTestBackend();
const { db } = backend;
const { luca, ferrero } = await liveWholeLife(backend);
const newId = () => crypto.randomUUID();

const patch = { content: 'Bozza del listino', privacy: 'private' };
const created = await ferrero.act('manage_post', { action: 'create', request_id: newId(), patch });
const story = { action: 'create_draft', kind: 'story', request_id: newId(), command_id: newId() };
const media = await ferrero.upload('ephemeral-media', { purpose: 'primary' }, picture());
const draft = await ferrero.act('manage_ephemeral_content', {
  ...story,
  patch: { media_ids: [media] },
});
const talent = { opportunity_scope: 'career', talent_context_id: luca.id };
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
backend.command((tools) => block(tools, ferrero.party, elena.party));

const { asker, ask, askInVain, everything } = openAsking(backend);
const recruiter = asker('marco', 'ferrerolegno');
const viewer = asker('irina', 'ferrerolegno');
/** Nadia was of the team once. */
const former = asker('nadia', 'nadiasanna');
const outsiders = {
  'a stranger': { ...recruiter, token: localPublishableKey },
  'a removed member who still names the company': { ...recruiter, token: former.token },
  'a removed member': former,
  'a blocked person': asker('elena', 'elenamarchetti'),
};

/** A row of the company that neither Nadia nor Elena has part in. */
const its = (table: string, where: string) =>
  db.get<{ id: string }>(`SELECT id FROM ${table} WHERE ${where}`, ferrero.id, luca.id)!.id;
const chat = db.get<{ id: string }>(
  'SELECT conversation_id AS id FROM chat_side WHERE context_id = ? AND other_id = ?',
  ferrero.id,
  luca.id,
)!.id;
recruiter.own.chat = chat;
viewer.own.chat = chat;
const message = its('chat_message', `author_id IN (?, ?) AND conversation_id = '${chat}'`);
const application = its('job_application', 'job_author_id = ? AND applicant_id = ?');
const agreement = its('work_agreement', 'employer_id = ? AND worker_id = ?');
const job = its('job_request', "author_id = ? AND status = 'aperta' AND ?2 <> ''");
const event = its('agenda_event', "context_id = ? AND ?2 <> ''");
const post = created.post.id as string;
const company = ferrero.id;

const reads: Case[] = [
  ['chat', chat, 'manage_chat_messages', { action: 'bootstrap', conversation_id: '{id}' }],
  [
    'message',
    message,
    'manage_chat_message_actions',
    { action: 'get_info', conversation_id: '{chat}', message_id: '{id}' },
  ],
  ['private post', post, 'get_post_detail', { ...looking, post_id: '{id}' }],
  [
    'application',
    application,
    'manage_job_applications',
    { action: 'get', application_id: '{id}' },
  ],
  ['agreement', agreement, 'manage_work_agreements', { action: 'get', agreement_id: '{id}' }],
  ['own job', job, 'manage_job_request', { action: 'get', job_id: '{id}' }],
  ['management', company, 'get_company_management', { companyId: '{id}' }],
  ['team', company, 'manage_company_members', { companyId: '{id}', action: 'list' }],
  ['projects', company, 'manage_company_projects', { companyId: '{id}', action: 'list' }],
  ['requests', company, 'manage_company_inbound_requests', { companyId: '{id}', action: 'list' }],
  ['verification', company, 'manage_company_verification', { companyId: '{id}', action: 'latest' }],
];
/** For those who act for the company, not for its viewer. */
const closed: Case[] = [
  ['draft', draft.id, 'get_ephemeral_content', { action: 'detail', kind: 'story', id: '{id}' }],
  [
    'draft’s file',
    media,
    'ephemeral-media',
    { ...looking, action: 'get_url', content_id: draft.id, id: '{id}' },
  ],
  ['figures', company, 'get_company_analytics', { companyId: '{id}' }],
  ['report', company, 'get_company_intelligence_data', { companyId: '{id}' }],
];
const writes: Case[] = [
  [
    'write into a chat',
    chat,
    'manage_chat_messages',
    { action: 'send', conversation_id: '{id}', client_id: '{new}', content: 'Ciao' },
  ],
  [
    'delete a chat',
    chat,
    'manage_chat_preferences',
    { action: 'delete_for_me', conversation_id: '{id}' },
  ],
  [
    'delete a post',
    post,
    'manage_post',
    { action: 'delete', post_id: '{id}', expected_revision: 1 },
  ],
  [
    'delete a draft',
    draft.id,
    'ephemeral-media',
    { action: 'delete_content', id: '{id}', expected_revision: 1, command_id: '{new}' },
  ],
  [
    'decide on an application',
    application,
    'manage_job_applications',
    { ...once, action: 'decide', application_id: '{id}', status: 'rifiutata' },
  ],
  [
    'contest an agreement',
    agreement,
    'manage_work_agreements',
    { ...once, action: 'dispute', agreement_id: '{id}' },
  ],
  [
    'close a job',
    job,
    'manage_job_request',
    { action: 'close', job_id: '{id}', expected_revision: 1 },
  ],
  [
    'delete an event',
    event,
    'manage_context_agenda',
    { ...once, action: 'delete_event', event_id: '{id}', expected_write_version: '{agenda}' },
  ],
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
const logo = its(
  'media_asset',
  "id = (SELECT logo_asset_id FROM company WHERE id = ?) AND ?2 <> ''",
);

describe('what is a company’s', () => {
  it.each([...reads, ...closed])('%s: opens for its team alone', async (...one) => {
    expect(await ask(recruiter, one)).toMatchObject({ status: 200 });
    const others: string[] = [];
    for (const [who, me] of Object.entries(outsiders)) {
      if ((await askInVain(me, one)) < 400) others.push(who);
    }
    expect(others).toEqual([]);
  });

  it.each(writes)('%s: nobody else can, nor its viewer', async (...one) => {
    const before = everything();
    for (const me of Object.values(outsiders)) await askInVain(me, one);
    expect((await ask(viewer, one)).status).toBe(403);
    expect(everything() === before).toBe(true);
  });

  it('its viewer reads along, but no drafts, figures, legal data and notes of others', async () => {
    for (const one of reads) expect(await ask(viewer, one)).toMatchObject({ status: 200 });
    for (const one of closed) expect([403, 404]).toContain((await ask(viewer, one)).status);
    const legal = await ask(viewer, reads.at(-1)!);
    expect(legal.text).not.toContain('legal_name');
    const selection: Case = [
      'notes',
      luca.id,
      'manage_company_talent_pipeline',
      { action: 'list', ...talent },
    ];
    expect((await ask(recruiter, selection)).text).toContain('Solo per Marco');
    expect((await ask(viewer, selection)).text).not.toContain('Solo per Marco');
  });

  it('one company learns nothing of another’s pictures', async () => {
    const rival = asker('davide', 'fornovesuvio');
    const one: Case = ['logo', logo, 'company-profile-assets', { action: 'delete', id: '{id}' }];
    expect(await askInVain(rival, one)).toBe(200);
  });
});
