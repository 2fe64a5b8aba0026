/*
 * Fills a backend with the whole life of one person, erases the account and searches tables,
 * stored files, search index and database file for what is left. The setup runs once and its state
 * is shared, so the tests depend on their order: the first needs the data still in place, the
 * second carries the erasure through, and the third reads what the others have afterwards. The
 * last one repeats the search for a founder of a company.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { minute } from './core/clock.ts';
import { closeCompany } from './domain/companies/lifecycle.ts';
import { createCompany } from './domain/spaces.ts';
import { demoAccountId } from './seed/people.ts';
import { openTestBackend } from './testing.ts';
import { mark, personIn } from './wholeLife/actor.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

/**
 * A database on disk, because the second test reads the bytes of the file itself.
 */
const folder = mkdtempSync(join(tmpdir(), 'quillorant-'));
const file = join(folder, 'quillorant.sqlite');
afterAll(() => rmSync(folder, { recursive: true }));

const backend = await openTestBackend(file);
const { db, clock, hints, stored } = backend;
const { luca, chiara, sara, things } = await liveWholeLife(backend);
const colleague = personIn(backend, 'ahmed', 'solediponente');
const agreement = { agreement_id: things.agreement, expected_revision: 1 };
await sara.act('manage_work_agreements', {
  ...{ ...agreement, action: 'confirm_terms', mutation_id: crypto.randomUUID() },
});
/**
 * These are compared with text in lower case and are not lowered themselves, so each has to be
 * written in lower case to be found.
 */
const words = [mark, 'gattuso', 'luca@example.com'];

/**
 * The types go into the SQL as they are, so the caller brings the quotes. The order by name
 * matters to the comparison with `impersonal`.
 */
const tablesOf = (types: string) =>
  db
    .all<{ name: string }>(
      `SELECT name FROM pragma_table_list WHERE schema = 'main' AND name NOT LIKE 'sqlite%'
         AND type IN (${types}) ORDER BY name`,
    )
    .map(({ name }) => name);
const rowsOf = (table: string) => db.all(`SELECT * FROM "${table}"`);

/** Each `table.column` that holds one of the texts, in any letter case. */
function placesOf(...texts: string[]): string[] {
  // Virtual and shadow tables are searched too, so text that a full-text index keeps for itself
  // counts as a place.
  const places = tablesOf("'table', 'virtual', 'shadow'").flatMap((table) =>
    rowsOf(table).flatMap((row) =>
      Object.entries(row).flatMap(([column, value]) => {
        const held = String(value).toLowerCase();
        return texts.some((one) => held.includes(one)) ? `${table}.${column}` : [];
      }),
    ),
  );
  // A column is named once however many of its rows match, and the sorting lets the result be
  // compared with `nameless`.
  return [...new Set(places)].sort();
}
const countFiles = () =>
  [...stored.values()].filter((bytes) => Buffer.from(bytes).includes(mark)).length;
// Lists each term of the search index as a row. It lives in `temp`, so `tablesOf`, which reads
// `main`, doesn't take it for a table of the program.
db.run('CREATE VIRTUAL TABLE temp.indexed USING fts5vocab(main, job_search, row)');
/**
 * Compares whole terms: the first three characters of the mark must be a term by themselves, not
 * just the start of a longer one.
 */
const isIndexed = () =>
  db.all('SELECT 1 FROM temp.indexed WHERE term = ?', mark.slice(0, 3)).length > 0;

/** Tables in which no row is anybody's own: those of the platform, and what only a company has. */
const impersonal = [
  'alias_erased',
  'auth_tries',
  'ccnl_agreement',
  'ccnl_company_link',
  'ccnl_level',
  'company_need',
  'company_project',
  'company_reality',
  'core_migration',
  'core_seed',
  'core_setting',
  'market_memory',
  'market_simulation',
  'news_article',
];

/** Where the bare id of an erased worker may stay, so that what others share with it keeps its place. */
const nameless = [
  'chat_conversation.source_id',
  'chat_side.context_id',
  'chat_side.other_id',
  'job_application.applicant_id',
  'job_application.job_author_id',
  'job_request.author_id',
  'work_agreement.employer_id',
  'work_agreement.worker_id',
  'worker.id',
];

/**
 * Takes the request through its steps and gives back the plan's id. The words, files and index
 * entries are still there afterwards; `finishErasure` is what lets the stages run.
 */
async function askForErasure(login: string) {
  const client = await backend.clientFor(login);
  async function erasure(action: string, more: object) {
    const { data } = await client.rpc('manage_account_erasure', { payload: { action, ...more } });
    return data;
  }
  const { plan_id } = await erasure('prepare', { operation_id: crypto.randomUUID() });
  const confirmation = 'DELETE_ACCOUNT';
  await erasure('confirm', { plan_id, confirmation, capability: 'a'.repeat(64) });
  await erasure('recover', { capability: 'b'.repeat(64) });
  return plan_id;
}
/**
 * Six rounds of two minutes, twelve in all, each followed by the tasks that are due. If the
 * erasure gets more stages than fit, the check for `complete` fails.
 */
function finishErasure() {
  for (let stage = 0; stage < 6; stage += 1) {
    clock.advance(2 * minute);
    backend.runTasks();
  }
}
/**
 * Asked for before the first test, so that the rows of the request itself count among those that
 * are his.
 */
const plan_id = await askForErasure('luca');

it('knows of every table whose it is', () => {
  const ids = [luca.id, luca.accountId, plan_id, ...Object.values(things)];
  // Cuts `table.column` down to the table: one match in any column is enough to make the table
  // his.
  const his = new Set(placesOf(...words, ...ids).map((place) => place.split('.')[0]!));
  const others = tablesOf("'table'").filter((table) => !his.has(table));
  // A new table? Let Luca write into it in `wholeLife/`, with the mark in every text.
  expect(others).toEqual(impersonal);
  // The list is also checked against everybody else: a table called impersonal may not hold the id
  // of any worker or account.
  const people = db.all<{ id: string }>('SELECT id FROM worker UNION SELECT id FROM auth_account');
  const personal = impersonal.filter((table) => {
    const text = JSON.stringify(rowsOf(table));
    return people.some(({ id }) => text.includes(id));
  });
  expect(personal).toEqual([]);
  // Shows that the searches do find something beforehand. Without this, the zero and the false in
  // the next test would prove nothing.
  expect([countFiles() > 5, isIndexed()]).toEqual([true, true]);
});

it('leaves no word, file or id of whoever erases the account', () => {
  // Drops the hints of the setup, so that only those sent during the erasure are compared.
  hints.length = 0;
  finishErasure();
  expect(db.get('SELECT * FROM erasure_job')).toMatchObject({ stage: 'complete' });
  const told = hints.filter(({ key }) => key === chiara.id).map(({ channel }) => channel.event);
  // As sets, so neither the order of the hints nor their number matters, only which kinds reach a
  // connection.
  expect(new Set(told)).toEqual(
    new Set(['chat_changed', 'notifications_changed', 'reference_profile_changed']),
  );
  expect(placesOf(...words)).toEqual([]);
  expect(placesOf(luca.accountId)).toEqual([]);
  // An exact match: a further column fails, and so does one from the list that no longer keeps the
  // id.
  expect(placesOf(luca.id)).toEqual(nameless);
  expect([countFiles(), isIndexed()]).toEqual([0, false]);
  // Deleted rows are out of reach for queries, but SQLite may leave their bytes in freed pages or
  // in the write-ahead log. Read as `latin1`, each byte becomes one character, so binary content
  // can't upset the search.
  for (const path of [file, `${file}-wal`]) {
    const bytes = readFileSync(path, 'latin1').toLowerCase();
    expect(words.filter((word) => bytes.includes(word))).toEqual([]);
  }
});

it('leaves open to the others what they shared with it', async () => {
  const chat = (conversation_id: string) => ({ action: 'bootstrap', conversation_id });
  const post = { post_id: things.mentioning };
  // Each key is text that the reply beside it has to contain. The calls start while the object is
  // built and are awaited one by one below.
  const replies = {
    'Ci vediamo in cantiere': chiara.act('manage_chat_messages', chat(things.conversation)),
    'Account eliminato': sara.act('manage_chat_messages', chat(things.jobChat)),
    '"status":"accettata"': sara.act('manage_job_applications', {
      ...{ action: 'get', application_id: things.received },
    }),
    '"employer":{"name":"Account eliminato"}': sara.act('manage_work_agreements', {
      ...{ action: 'get', agreement_id: things.agreement },
    }),
    '"received":[]': chiara.look('get_professional_references_data', {
      ...{ ...chiara.acting, source_scope: 'connections' },
    }),
    'Parla bene di legno': colleague.act('manage_company_talent_pipeline', {
      ...{ action: 'list', opportunity_scope: 'career', talent_context_id: chiara.id },
    }),
    'Con Account eliminato in laboratorio': chiara.look('get_post_detail', post),
    'Grazie Account eliminato': chiara.look('get_post_comments', post),
  };
  for (const [shown, reply] of Object.entries(replies)) {
    expect(JSON.stringify(await reply)).toContain(shown);
  }
});

it('leaves no word of whoever only ever had companies, either', async () => {
  // This account has no part in the life above, so the mark and rows that follow are all it adds.
  const founder = demoAccountId('nuovo');
  const company = backend.command((tools) => {
    const id = createCompany(tools, founder, { name: 'Nova', alias: 'nova', city: 'Asti' });
    // The mark goes into each contact field before the company is closed, and the account is
    // erased only after that.
    const contacts = { email: mark, phone: mark, address: mark, vat_number: mark, website: mark };
    db.update('company', id, { ...contacts, social_links: { site: mark } });
    closeCompany(tools, id, founder);
    return id;
  });
  const times = { starts_at: 0, ends_at: 1 };
  db.insert('agenda_event', { id: 'event', context_id: company, ...times, details: mark });
  const made = { account_id: founder, event_id: 'event', event_revision: 1 };
  db.insert('agenda_calendar_export', { ...made, title: mark, start_date: '2026-01-01' });
  // Takes an entry that the setup left behind, so the founder's private note hangs on an item that
  // was there before it.
  const { id: item_id } = db.get<{ id: string }>('SELECT id FROM radar_pipeline')!;
  const note = { item_id, account_id: founder, note_type: 'note', created_at: '2026-01-01' };
  db.insert('radar_pipeline_note', { ...note, id: 'own', note: mark, visibility: 'private' });
  await askForErasure('nuovo');
  finishErasure();
  expect(placesOf(mark, founder)).toEqual([]);
  // The row of the closed company keeps its id, though neither the mark nor the founder's id is
  // left anywhere.
  expect(placesOf(company)).toContain('company.id');
});
