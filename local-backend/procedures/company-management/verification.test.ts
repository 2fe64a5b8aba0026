import { expect, it } from 'vitest';
import { companyLegalDraft } from '#features/company-management/verification/legalData.records.ts';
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
  const send = async (more: object = {}) => {
    const verification = { ...companyLegalDraft((await manage('latest')).latest), ...more };
    return manage('submit', { verification });
  };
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
  expect(await review('approve', seen)).toBe(409);
  await review('approve', await asRead());
  await rename('BANCA centrale');
  expect(await badge()).toBe('active');

  await rename('Ministero del Lavoro');
  expect(await badge()).toBe('suspended');
  const told = 'SELECT message FROM notification ORDER BY rowid DESC';
  expect(db.get(told)).toMatchObject({ message: expect.stringContaining('nome') });
  await send();
  await review('approve', await asRead());
  expect(await badge()).toBe('active');

  // What a reviewer has taken, only a reviewer gives back.
  await review('suspend_badge', { companyId, expected_badge_status: 'active' });
  await rename('Forno Vesuvio');
  await send();
  await review('approve', await asRead());
  expect(await badge()).toBe('suspended');
});

it('approves no papers whose representative has erased their account meanwhile', async () => {
  const { command, companyId, person, send, asRead, review, badge } = await open();
  const { account } = await person('luca');
  command((tools) => addMember(tools, companyId, account.id, 'admin'));
  await send({ legal_representative_name: 'Gattuso Luca' });
  const seen = await asRead();
  command((tools) => eraseData(tools, account.id));
  expect(await review('approve', seen)).toBe(409);
  expect(await review('approve', await asRead())).toBe(400);
  const rejection_reason = 'Manca il rappresentante legale';
  await review('needs_changes', { ...(await asRead()), rejection_reason });
  await send({ legal_representative_name: 'Davide Esposito' });
  await review('approve', await asRead());
  expect(await badge()).toBe('active');
});
