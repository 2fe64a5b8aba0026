/*
 * Checks that an administrator cannot decide what concerns himself. Luca becomes an administrator
 * while things about him wait for a decision, and `affairs` holds their rows. The commands for
 * administrators are tried through `answerTo` by him and by another administrator. Those that name
 * a thing must be answered `409 own_request` for Luca wherever the other succeeds; those that only
 * list must leave his affairs out for him, and between them show each affair to the other.
 */
import { expect, it, vi } from 'vitest';
import { noteActing } from './domain/contexts.ts';
import { addMember } from './domain/spaces.ts';
import { openTestBackend } from './testing.ts';
import { personIn, type Reply } from './wholeLife/actor.fixtures.ts';
import { type Command, filled, readCommands } from './wholeLife/commands.fixtures.ts';
import { rehearse, thingMembers } from './wholeLife/trying.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

vi.mock('#core/data/exact.ts', async (load) => {
  const { notingRules } = await import('./wholeLife/commands.fixtures.ts');
  return notingRules(await load());
});

const commands = await readCommands();
const backend = await openTestBackend();
const { auth, command, db, functions, procedures } = backend;
const { luca, sara, employer, things } = await liveWholeLife(backend);

// Luca administers the platform now, as Paola does. What is his, only she may decide.
const { id: visited } = personIn(backend, 'elena', 'casa-adige');
const post = things.survey;
await sara.act('report_post_content', { content_type: 'post', content_id: post, reason: 'other' });
await luca.act('manage_privacy_subject_request', { action: 'request', request_type: 'deletion' });
// Luca also joins this company as a recruiter and has acted there, so its affairs count as his
// although he only works for it.
command((tools) => {
  addMember(tools, visited, luca.accountId, 'recruiter');
  noteActing(tools.db, luca.accountId, visited);
});
// Set directly in the tables, so that a decision is still open on these rows.
db.run("UPDATE profile_review SET status = 'pending' WHERE recipient_id = ?", luca.id);
db.update('post', post, { status: 'pending' });
// One active badge and one suspended, so a command that needs either state finds a company.
db.update('company', employer.id, { verification_badge_status: 'active' });
db.update('company', visited, { verification_badge_status: 'suspended' });
db.update('auth_account', luca.accountId, { role: 'admin' });

const one = (table: string, where: string, id = luca.id) =>
  db.get<Reply>(`SELECT * FROM ${table} WHERE ${where}`, id)!;
const messageReport = one('chat_report', 'reporter_id = ?');
db.update('chat_message', messageReport.message_id, { media_asset_id: things.attachment });
const affairs = [
  messageReport,
  one('post', 'id = ?', post),
  one('post_report', "status = 'pending' AND content_id = ?", post),
  one('post_report', "status = 'pending' AND reporter_id = ?"),
  one('profile_review', "status = 'pending' AND author_id = ?"),
  one('profile_review', 'recipient_id = ?'),
  one('company_verification', 'company_id = ?', employer.id),
  one('company', 'id = ?', employer.id),
  one('company', 'id = ?', visited),
  one('company_ownership_request', "kind = 'recovery' AND account_id = ?", luca.accountId),
  one('privacy_request', "request_type = 'deletion' AND context_id = ?"),
];

/** They decide about nobody, or about an account that they name. */
const aboutOthers = /^(?:manage_market_intelligence|manage_news|manage_admin_account_reset) /;

const signedIn = (login: string) =>
  auth.accountOf(auth.startSession(auth.byEmail(`${login}@example.com`)!).access_token)!;
const [himself, another, nobody] = [signedIn('luca'), signedIn('admin'), signedIn('tommaso')];

/** What somebody would be answered who gives this command about one of the affairs. */
function answerTo(account: typeof himself, { name, action, members }: Command, about: Reply = {}) {
  // The first member that names a thing takes the affair's id. Revision, date and badge come from
  // the same row, so that no answer is a refusal for being out of date.
  const [member = ''] = thingMembers(members);
  const payload = filled(members, {
    ...{ context_type: 'worker', context_id: one('worker', 'account_id = ?', account.id).id },
    ...{ action, [member]: about.id, expected_account_id: account.id },
    ...{ expected_revision: about.revision, expected_updated_date: about.updated_at },
    ...{ expected_badge_status: about.verification_badge_status, rejection_reason: 'Incompleta' },
  });
  let reply = '';
  const refusal = rehearse(command, (tools) => {
    reply = (procedures.get(name) ?? functions.get(name)!).run(tools, account, payload);
  });
  return refusal ? `${refusal.status} ${refusal.message}` : reply;
}
/**
 * A reply is the text of a JSON object, while a refusal starts with its status, as `403
 * not_allowed` does.
 */
const isDone = (answer: string) => answer.startsWith('{');
/**
 * Without an affair the command may still fail for the administrator; what counts is that only the
 * ordinary account gets `403 not_allowed`.
 */
const isForAdministrators = (sent: Command) =>
  answerTo(nobody, sent) === '403 not_allowed' && answerTo(another, sent) !== '403 not_allowed';

it('leaves to another administrator whatever concerns one of them', () => {
  const faults: string[] = [];
  // Affairs that the other administrator has not yet found in a list.
  const waiting = new Set(affairs);
  for (const sent of commands.filter(isForAdministrators)) {
    if (aboutOthers.test(sent.title)) continue;
    if (thingMembers(sent.members).length === 0) {
      const [own, others] = [himself, another].map((account) => answerTo(account, sent));
      for (const affair of affairs) {
        if (own!.includes(affair.id)) faults.push(`${sent.title} lists what is one's own`);
        if (others!.includes(affair.id)) waiting.delete(affair);
      }
      continue;
    }
    // The other administrator's success shows which affairs a command applies to, and only for
    // these must Luca be told `409 own_request`.
    const decided = affairs.filter((affair) => isDone(answerTo(another, sent, affair)));
    if (decided.length === 0) faults.push(`${sent.title} finds nothing: add it to \`affairs\``);
    for (const affair of decided) {
      const answer = answerTo(himself, sent, affair);
      if (answer !== '409 own_request') faults.push(`${sent.title} answers ${answer}`);
    }
  }
  expect(faults).toEqual([]);
  // An affair still left here stood in none of the lists, so the other administrator would not
  // learn of it there.
  expect([...waiting]).toEqual([]);
});
