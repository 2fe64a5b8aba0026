/*
 * Takes Luca through his dealings with companies: he founds one, fills in its profile, submits it
 * for verification, closes it and asks for it back. Beside that he is for a while a viewer of Casa
 * Adige, is named as signatory of his employer, and writes to Ferrero. Texts with the mark are
 * strewn over all of it, so that a search for the mark can find what remains. The founding comes
 * first, since his own company must exist before anyone can act through it.
 */
import { newId } from '../core/tools.ts';
import { addMember, createCompany } from '../domain/spaces.ts';
import { type Life, mark, personIn, type Reply, said } from './actor.fixtures.ts';

/** The company that he alone owned is closed, as an erasure asks. */
export async function runCompanies({ backend, luca, sara, ferrero, employer }: Life) {
  const { db, command } = backend;
  const studio = { name: 'Studio Controluce', alias: 'controluce', city: 'Palermo' };
  const elsewhere = personIn(backend, 'elena', 'casa-adige');
  command((tools) => {
    createCompany(tools, luca.accountId, studio);
    addMember(tools, elsewhere.id, luca.accountId, 'viewer');
  });
  // Looked up by its alias, so only possible once the command above has created it.
  const own = personIn(backend, 'luca', studio.alias);
  const companyId = own.id;
  await luca.call('update_company_profile', {
    companyId,
    patch: {
      ...{ email: `studio@${mark}.example`, phone: said('091'), address: said('Via Roma 1') },
      website: `https://${mark}.example/`,
      social_links: { instagram: `https://rete.example/${mark}` },
    },
  });
  const seat = { legal_address: said('Via Roma 1'), legal_zip: '90100', legal_city: 'Palermo' };
  const verification = {
    ...seat,
    legal_province: 'PA',
    legal_country: 'IT',
    vat_number: '01234567897',
  };
  const names = { legal_name: said('Ditta'), legal_representative_name: 'Luca Gattuso' };
  await luca.call('manage_company_verification', {
    ...{ action: 'submit', companyId },
    verification: { ...verification, ...names, pec: `luca@${mark}.example` },
  });
  // He also signs for the company that he works for, which goes on without him.
  const theirs = {
    ...{ legal_name: 'Sole di Ponente S.r.l.', legal_address: 'Via del Porto 2' },
    legal_representative_name: 'GATTUSO Luca',
  };
  // Later spreads win: `theirs` replaces the marked legal name and address, and the representative
  // becomes `GATTUSO Luca`. With the surname first and in capitals, a plain comparison with `Luca
  // Gattuso` would not find him.
  await personIn(backend, 'ahmed', 'solediponente').call('manage_company_verification', {
    ...{ action: 'submit', companyId: employer.id },
    verification: { ...verification, ...names, ...theirs, pec: 'sole@pec.example' },
  });
  const change = (action: string, more: object) =>
    luca.call('manage_company_lifecycle', { action, operation_id: newId(), ...more });
  // Read from the row just before closing, as the profile and the verification may have moved it.
  const { revision: expected_revision } = db.get<Reply>(
    'SELECT revision FROM company WHERE id = ?',
    companyId,
  )!;
  const closing = { company_id: companyId, expected_revision, confirmation: 'CLOSE_COMPANY' };
  await change('close', closing);
  const evidence_reference = said('Visura camerale numero 1');
  // Must follow the closing: recovery is for a company that is closed.
  await change('request_recovery', { company_id: companyId, evidence_reference });

  const guest = personIn(backend, 'luca', 'casa-adige');
  const inbox = { action: 'list', limit: 1, include_archived: true };
  // Gives Casa Adige a notification, which Luca then archives as its viewer. That has to happen
  // before his removal, while he can still act for the company.
  await sara.call('manage_company_inbound_requests', {
    ...{ action: 'create', companyId: elsewhere.id, client_request_id: newId() },
    ...{ workerProfileId: sara.id, message: 'Buongiorno' },
    ...{ type: 'profile_contact', source: 'company_profile_action' },
  });
  const { notifications } = await guest.act('manage_notification_inbox', inbox);
  const seen = { action: 'archive', notification_id: notifications[0].id };
  await guest.act('manage_notification_inbox', seen);
  // A member's id is the account's id behind `member-`; it is not looked up in a table.
  const memberId = `member-${luca.accountId}`;
  await elsewhere.call('manage_company_members', {
    ...{ companyId: elsewhere.id, action: 'remove', memberId },
  });

  // This time he writes as a worker, about his own profile, and his marked message lies with a
  // company that is not his.
  await luca.call('manage_company_inbound_requests', {
    ...{ action: 'create', companyId: ferrero.id, workerProfileId: luca.id },
    ...{ client_request_id: newId(), message: said('Buongiorno') },
    ...{ type: 'profile_contact', source: 'company_profile_action' },
  });
  return { studio: companyId };
}
