/*
 * Runs references and endorsements through the client's descriptors and the local procedures
 * together. Each test opens its own world, where sara is the worker, marco her connection and
 * giulia a visitor without a tie. choose makes a whole step, while tests that call build and send
 * apart can hold a command until it is stale or send it as somebody else.
 */
import { expect, it } from 'vitest';
import {
  authoredEndorsementDescriptor,
  endorsementDescriptor,
  publicEndorsementDescriptor,
} from '#features/proofs/endorsements/endorsementCommands.records.ts';
import { publicReferences } from '#features/proofs/references/reference.records.ts';
import { publicReferenceDescriptor } from '#features/proofs/references/referenceCommands.records.ts';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { block } from '../../domain/network.ts';
import { openProofs, type ProofParty } from '../../domain/proofs/proofs.fixtures.ts';

/**
 * The text has 17 characters six times over, so 102, or 101 once trimmed; that clears the lower
 * bound, which the tests below probe with 79.
 */
const written = { reference_text: 'Lavora con cura. '.repeat(6), highlighted_skills: ['HACCP'] };
const refused = (status: number) => expect.objectContaining({ status });

async function open() {
  const world = await openProofs();
  const sara = await world.party('sara');
  const marco = await world.party('marco');
  const giulia = await world.party('giulia');
  world.befriend(sara, marco);

  // Returns the first request waiting for the author, so it suits an author who has no other one
  // open.
  async function ask(worker: ProofParty, author: ProofParty) {
    await worker.references.choose({
      action: 'request',
      author_context_type: author.party.type,
      author_context_id: author.id,
      request_message: 'Due righe?',
    });
    return { reference_id: (await author.references.read()).to_write[0]!.id };
  }
  // giulia reads the public list of sara, so this is what a visitor gets to see.
  const shown = giulia.bind(publicReferenceDescriptor, giulia.services.references, sara.acting);
  // Request, text and acceptance bring the row to revision 3, accepted and public.
  async function publish() {
    const row = await ask(sara, marco);
    await marco.references.choose({ action: 'submit', ...row, ...written });
    await sara.references.choose({ action: 'accept', ...row, is_public: true });
    return row;
  }
  // Removes every connection in the world, not just the one between sara and marco.
  const disconnect = () => world.db.run('DELETE FROM network_connection');
  return { ...world, sara, marco, giulia, ask, publish, shown, disconnect };
}

it('takes up a rejected reference again without its text, and refuses a stale step', async () => {
  const { sara, marco, ask } = await open();
  const row = await ask(sara, marco);
  // U+202E turns the reading direction without being visible. The refusal leaves the request as it
  // was, so the clean text below can still be submitted on it.
  const turned = { ...written, organization_name: '\u202eForno Vesuvio' };
  await expect(marco.references.choose({ action: 'submit', ...row, ...turned })).rejects.toEqual(
    refused(400),
  );
  await marco.references.choose({ action: 'submit', ...row, ...written });
  // Built while the row is at revision 2 and kept for later. Sent by marco it gives 404, because
  // accepting belongs to the worker.
  const stale = await sara.references.build({ action: 'accept', ...row, is_public: true });
  await expect(marco.references.send(stale)).rejects.toEqual(refused(404));
  await sara.references.choose({ action: 'reject', ...row });
  // The rejection has brought the row to revision 3, so the command that expects 2 now gives 409
  // for sara herself.
  await expect(sara.references.send(stale)).rejects.toEqual(refused(409));
  // The second request comes back under the same id, and as the fourth change it stands at
  // revision 4 with text and skills empty.
  expect(await ask(sara, marco)).toEqual(row);
  expect((await sara.references.read()).received).toMatchObject([
    { revision: 4, status: 'requested', reference_text: '', highlighted_skills: [] },
  ]);
  // The first text is 83 characters long but 79 without its outer spaces, so the bound counts the
  // trimmed text. The others break the upper length, the number of skills and the rule against a
  // blank skill. All fail in build, before anything is sent.
  for (const fault of [
    { reference_text: `  ${'x'.repeat(79)}  ` },
    { reference_text: 'x'.repeat(2601) },
    { highlighted_skills: Array(9).fill('a') },
    { highlighted_skills: [' '] },
  ]) {
    const choice = { action: 'submit' as const, ...row, ...written, ...fault };
    await expect(marco.references.build(choice)).rejects.toThrow('INVALID_REFERENCE_RECEIPT');
  }
});

it.each(['hidden', 'section', 'disconnected', 'blocked', 'erased'])(
  'shows visitors no reference once it is %s',
  async (change) => {
    const { db, command, sara, marco, giulia, publish, shown, disconnect } = await open();
    const row = await publish();
    // The reference is there at first, so the empty list below comes from the change. The
    // request's message is kept from visitors.
    expect((await shown.read()).received).toMatchObject([{ request_message: null }]);
    if (change === 'hidden') {
      await sara.references.choose({ action: 'set_visibility', ...row, is_public: false });
    }
    // The reference itself stays public here; only the section around it closes to those who do
    // not follow.
    if (change === 'section') {
      db.update('worker', sara.id, { visibility: { professional_references: 'followers' } });
    }
    if (change === 'disconnected') disconnect();
    // The block lies between the author and the visitor, and sara has no part in it.
    if (change === 'blocked') command((tools) => block(tools, marco.party, giulia.party));
    if (change === 'erased') db.update('worker', marco.id, { account_id: null });
    expect((await shown.read()).received).toEqual([]);
    // Erasing the author removes the row itself. In the other cases it stays stored and is merely
    // not shown.
    expect(db.all('SELECT 1 FROM proof_reference')).toHaveLength(change === 'erased' ? 0 : 1);
  },
);

it.each(['blocked', 'paused', 'closed'] as const)(
  'takes a company’s reference off open pages once the company is %s',
  async (change) => {
    const { party, befriend, command, hints, sara, ask, shown } = await open();
    // marco acts for this company, yet the company is an author of its own, with its own
    // connection to sara.
    const company = await party('marco', 'ferrerolegno');
    befriend(sara, company);
    const row = await ask(sara, company);
    await company.references.choose({ action: 'submit', ...row, ...written });
    await sara.references.choose({ action: 'accept', ...row, is_public: true });
    expect((await shown.read()).received).toHaveLength(1);
    // Emptied here so that a hint found below can only stem from the change.
    hints.length = 0;
    if (change === 'blocked') {
      const target = { target_context_type: 'company', target_context_id: company.id };
      await sara.act('manage_context_block', { action: 'block', ...target });
    } else command((tools) => setLifecycleState(tools, company.id, change));
    // Pages already open learn of the change through this hint.
    expect(JSON.stringify(hints)).toContain('reference_profile_changed');
    expect((await shown.read()).received).toEqual([]);
    // toMatchObject also holds an array to its length, so the company has to be gone from the list
    // while marco, as a worker, remains.
    expect((await sara.references.read()).eligible_authors).toMatchObject([
      { name: 'Marco Bellandi' },
    ]);
  },
);

it('has the client refuse a public list that says too much or too little', async () => {
  const { sara, publish, shown } = await open();
  await publish();
  const reply = await shown.read();
  const row = reply.received[0]!;
  // Each fault spoils one member of a reply that was valid, so no other member can be the reason
  // for the refusal.
  const faults = [
    { is_public: false },
    { status: 'submitted' },
    { request_message: 'Due righe?' },
    { reference_text: 'x'.repeat(79) },
    { target_context_id: 'other' },
    { author: { ...row.author, avatar: '/a.jpg' } },
  ].map((fault) => ({ received: [{ ...row, ...fault }] }));
  // Two more replies are wrong as a whole: one has a request to write, which a visitor must not
  // get, and one holds the same row twice.
  for (const fault of [...faults, { to_write: [row] }, { received: [row, row] }]) {
    expect(publicReferences(sara.acting)({ ...reply, ...fault })).toBe(false);
  }
});

it('lets nobody ask a stranger, read another’s list, or vouch for themselves', async () => {
  const { party, befriend, sara, giulia, ask } = await open();
  const scope = { source_scope: 'connections' };
  const author = { author_context_type: 'worker', author_context_id: giulia.id };
  const request = { ...scope, ...author, action: 'request', expected_revision: 0 };
  // The shape is valid and revision 0 fits a pair without a row, so what fails is the missing
  // connection.
  expect(await sara.act('manage_professional_reference', request)).toBe(403);
  // giulia names sara's context as the one she acts in, and that is refused.
  expect(await giulia.look('get_professional_references_data', { ...scope, ...sara.acting })).toBe(
    403,
  );
  const company = await party('giulia', 'ferrerolegno');
  befriend(giulia, company);
  const submit = { action: 'submit' as const, ...(await ask(giulia, company)), ...written };
  // Both act for the company that was asked, yet both get 403.
  for (const who of [company, await party('irina', 'ferrerolegno')]) {
    await expect(who.references.choose(submit)).rejects.toEqual(refused(403));
  }
  // The same command on the same row succeeds for marco, who acts for the same company. The answer
  // therefore depends on who is acting, and the refused attempts have changed nothing.
  await (await party('marco', 'ferrerolegno')).references.choose(submit);
});

it('shows an endorsement only with its skill, also written in one word, and lets it be withdrawn without a connection', async () => {
  const { sara, marco, giulia, disconnect } = await open();
  const sent = marco.bind(endorsementDescriptor, marco.services.endorsements, sara.acting);
  const authored = marco.bind(authoredEndorsementDescriptor, marco.services.endorsements);
  const incoming = sara.bind(endorsementDescriptor, sara.services.endorsements);
  const shown = giulia.bind(publicEndorsementDescriptor, giulia.services.endorsements, sara.acting);
  const create = { action: 'create', skill_key: 'pasta fresca', comment: 'Sottile.' } as const;
  await sent.choose(create);
  // The first confirmation still stands, so the client does not even build a second one for the
  // same skill.
  await expect(sent.build(create)).rejects.toThrow('INVALID_ENDORSEMENT_RECEIPT');
  const row = { endorsement_id: (await incoming.read()).endorsements[0]!.id };
  // is_public is sent as true with a rejection, and still the row can be sent again afterwards.
  await incoming.choose({ action: 'moderate', ...row, decision: 'rejected', is_public: true });
  await sent.choose(create);
  const approval = { action: 'moderate', ...row, decision: 'approved', is_public: true } as const;
  // marco sends the approval that sara built; as he is not the worker of the row, it is not found
  // for him.
  await expect(sent.send(await incoming.build(approval))).rejects.toEqual(refused(404));
  await incoming.choose(approval);
  // Sent, rejected, sent again and approved make revision 4 on one row.
  expect((await shown.read()).endorsements).toMatchObject([{ revision: 4 }]);

  const rename = (name: string) =>
    sara.act('update_worker_profile_core', { patch: { technical_skills: [{ name }] } });
  // The confirmation was given for 'pasta fresca' and follows the skill when it is written in one
  // word.
  await rename('PastaFresca');
  expect((await shown.read()).endorsements).toMatchObject([{ skill_name: 'PastaFresca' }]);
  // As it follows, it also blocks a new confirmation under the new key.
  const again = { ...create, skill_key: 'pastafresca' };
  await expect(sent.build(again)).rejects.toThrow('INVALID_ENDORSEMENT_RECEIPT');
  // With both spellings on the profile there are two skills. The old confirmation goes to the one
  // spelled as it was stored, which leaves the other free for a new one.
  await sara.act('update_worker_profile_core', {
    patch: { technical_skills: [{ name: 'Pasta fresca' }, { name: 'PastaFresca' }] },
  });
  await sent.choose({ ...create, skill_key: 'pastafresca' });
  const second = { endorsement_id: (await incoming.read()).endorsements[0]!.id };
  await incoming.choose({ ...approval, ...second });
  expect((await shown.read()).endorsements).toHaveLength(2);
  // Two approved rows now meet one skill, and just one of them is shown.
  await rename('Pasta fresca');
  expect((await shown.read()).endorsements).toHaveLength(1);
  // One changed letter makes it another skill, so neither confirmation shows any more.
  await rename('Pasta fresche');
  expect((await shown.read()).endorsements).toEqual([]);
  disconnect();
  // Without the connection marco cannot even read the list bound to sara, but his own list still
  // lets him revoke.
  await expect(sent.read()).rejects.toEqual(refused(403));
  await authored.choose({ action: 'revoke', ...row });
  // skill_name is null, so the author does not learn what the worker's profile says now.
  const revoked = { status: 'revoked', is_public: false, skill_name: null };
  expect((await authored.read()).endorsements).toContainEqual(expect.objectContaining(revoked));
});

it('takes no confirmation from a company while it is paused', async () => {
  const { party, befriend, command, sara } = await open();
  const company = await party('marco', 'ferrerolegno');
  befriend(sara, company);
  const sent = company.bind(endorsementDescriptor, company.services.endorsements, sara.acting);
  const endorse = { action: 'create', skill_key: 'haccp', comment: '' } as const;
  // The same confirmation is refused while paused and taken once active again, so the pause alone
  // makes the difference.
  command((tools) => setLifecycleState(tools, company.id, 'paused'));
  await expect(sent.choose(endorse)).rejects.toEqual(refused(403));
  command((tools) => setLifecycleState(tools, company.id, 'active'));
  await sent.choose(endorse);
});

it('leaves no notice that asks for what was answered or taken back', async () => {
  const { sara, marco, ask } = await open();
  const titlesOf = async (who: ProofParty): Promise<string[]> => {
    const inbox = await who.act('manage_notification_inbox', {
      action: 'list',
      limit: 30,
      include_archived: false,
    });
    return inbox.notifications.map(({ title }: { title: string }) => title);
  };
  const sent = marco.bind(endorsementDescriptor, marco.services.endorsements, sara.acting);
  await sent.choose({ action: 'create', skill_key: 'haccp', comment: '' });
  const row = await ask(sara, marco);
  // Each side starts with the one notice that asks something of it.
  expect(await titlesOf(sara)).toEqual(['Nuova conferma da valutare']);
  expect(await titlesOf(marco)).toEqual(['Richiesta di referenza']);

  // Revoking takes back the question put to sara, and submitting answers the one put to marco.
  // What sara has left is only the new text to approve.
  const { id: endorsement_id } = (await sent.read()).endorsements[0]!;
  await sent.choose({ action: 'revoke', endorsement_id });
  await marco.references.choose({ action: 'submit', ...row, ...written });
  expect(await titlesOf(sara)).toEqual(['Nuova referenza da approvare']);
  // Accepting settles her last open question, and marco is left with the answer alone.
  await sara.references.choose({ action: 'accept', ...row, is_public: false });
  expect(await titlesOf(sara)).toEqual([]);
  expect(await titlesOf(marco)).toEqual(['Referenza accettata']);
});
