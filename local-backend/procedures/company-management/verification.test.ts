/*
 * Follows the verification badge through renames, new papers, a recovery and the erasure of an
 * account. Each test gets its steps from open: the owner sends papers and renames the company, the
 * reviewer decides, and badge reads the outcome. A verdict has to carry the id and date of the
 * latest request, so a test keeps an old reading wherever it wants a 409. The order of the steps
 * is what is tested, since each badge status follows from the ones before.
 */
import { expect, it } from 'vitest';
import { companyLegalDraft } from '#features/company-management/verification/legalData.records.ts';
import { closeCompany } from '../../domain/companies/lifecycle.ts';
import { acceptRecovery, requestRecovery } from '../../domain/companies/ownership.ts';
import { eraseData } from '../../domain/erasure.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { addMember } from '../../domain/spaces.ts';

/** Davide’s company has sent its papers, which Paola reviews. */
async function open() {
  const world = await openPeople();
  const owner = await world.person('davide', 'fornovesuvio');
  const companyId = owner.party.id;
  const manage = (action: string, more: object = {}) =>
    owner.call('manage_company_verification', { action, companyId, ...more });
  // The papers come from the request already stored, so send can submit them again whole, with
  // single fields replaced.
  const papers = companyLegalDraft((await manage('latest')).latest);
  const send = (more: object = {}) => manage('submit', { verification: { ...papers, ...more } });
  const rename = (name: string) =>
    owner.call('update_company_profile', { companyId, patch: { name } });
  const admin = await world.person('admin');
  const asRead = async () => {
    const { latest } = await manage('latest');
    return { requestId: latest.id, expected_updated_date: latest.updated_date };
  };
  const review = (action: string, sent: object) =>
    admin.call('manage_company_verification', { action, ...sent });
  const badge = async () => (await manage('latest')).badge_status;
  return { ...world, companyId, send, rename, asRead, review, badge };
}

it('shows the badge beside no name that reviewers have not seen with the papers', async () => {
  const { db, companyId, send, rename, asRead, review, badge } = await open();
  const seen = await asRead();
  await rename('Banca Centrale');
  // The rename made the earlier reading stale, so the reviewer cannot approve papers that they saw
  // beside the old name.
  expect(await review('approve', seen)).toBe(409);
  await review('approve', await asRead());
  // Other capitals do not make another name, so the badge stays.
  await rename('BANCA centrale');
  expect(await badge()).toBe('active');

  await send();
  await review('needs_changes', { ...(await asRead()), rejection_reason: 'Manca la sede' });
  await rename('Ministero del Lavoro');
  // The request for changes left the badge active. It is the name without approval that suspends
  // it.
  expect(await badge()).toBe('suspended');
  const told = 'SELECT message FROM notification ORDER BY rowid DESC';
  expect(db.get(told)).toMatchObject({ message: expect.stringContaining('nome') });
  // The approved name brings the badge back, and only the reviewer still asks for papers.
  await rename('Banca Centrale');
  expect(await badge()).toBe('active');
  const waiting =
    "SELECT title FROM notification WHERE type = 'company_verification' AND archived_at IS NULL";
  // The notice about the suspension is archived once the name is back, so only these two still
  // wait.
  expect(db.all(waiting).map(({ title }) => title)).toEqual([
    'Verifica da aggiornare',
    'Badge riattivato',
  ]);
  await rename('Ministero del Lavoro');
  await send();
  // Sending papers settles what the notices asked for, so none is left waiting.
  expect(db.all(waiting)).toEqual([]);
  await review('approve', await asRead());
  expect(await badge()).toBe('active');

  // What a reviewer has taken, only a reviewer gives back.
  await review('suspend_badge', { companyId, expected_badge_status: 'active' });
  // The round through several names would lift a suspension caused by a rename. Neither it nor the
  // approval below lifts one that a reviewer has set.
  for (const name of ['Forno Vesuvio', 'Ministero del Lavoro', 'Forno Vesuvio']) await rename(name);
  await send();
  await review('approve', await asRead());
  expect(await badge()).toBe('suspended');
});

it('holds no verdict against a company that was recovered since', async () => {
  const { db, command, companyId, person, send, rename, asRead, review, badge } = await open();
  await review('approve', await asRead());
  await review('suspend_badge', { companyId, expected_badge_status: 'active' });
  const { account } = await person('davide');
  command((tools) => {
    closeCompany(tools, companyId, account.id);
    requestRecovery(tools, account.id, companyId, 'Visura camerale');
    const table = 'company_ownership_request';
    const { id } = db.get<{ id: string }>(
      `SELECT id FROM ${table} WHERE company_id = ?`,
      companyId,
    )!;
    // The approval is written straight into the database, because only what follows the recovery
    // matters here.
    db.update(table, id, { state: 'approved' });
    acceptRecovery(tools, account.id, id);
  });
  for (const name of ['Forno Vesuvio', 'Forno del Vesuvio']) {
    await rename(name);
    await send();
    await review('approve', await asRead());
    // The suspension from before the closure no longer counts. The second round shows that an
    // approval after another rename works as well.
    expect(await badge()).toBe('active');
  }
});

it('approves no papers whose representative has erased their account meanwhile', async () => {
  const { command, companyId, person, send, asRead, review, badge } = await open();
  const { account } = await person('luca');
  command((tools) => addMember(tools, companyId, account.id, 'admin'));
  await send({ legal_representative_name: 'Gattuso Luca' });
  const seen = await asRead();
  command((tools) => eraseData(tools, account.id));
  // The erasure changed the request, so the reading from before it is out of date.
  expect(await review('approve', seen)).toBe(409);
  // The reading is fresh this time, so the refusal is about the papers themselves, which have lost
  // their representative.
  expect(await review('approve', await asRead())).toBe(400);
  const rejection_reason = 'Manca il rappresentante legale';
  // Sending the papers back lets the owner name somebody else, after which the approval goes
  // through.
  await review('needs_changes', { ...(await asRead()), rejection_reason });
  await send({ legal_representative_name: 'Davide Esposito' });
  await review('approve', await asRead());
  expect(await badge()).toBe('active');
});
