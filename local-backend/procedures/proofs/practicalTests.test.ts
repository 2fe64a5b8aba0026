/*
 * Plays practical tests through from proposal to evidence, with the worker and the companies each
 * acting through descriptors bound to themselves. `open` sets up the parties and the shortcuts
 * that the tests share. A company proposes, the worker accepts and hands in, the company reviews,
 * and the worker may then link the result to a skill that others see. `choose` carries an action
 * out in one go, while `build` and `send` split it, so that a test can change the world in between
 * and send a command that was right when it was made.
 */
import { expect, it } from 'vitest';
import { linkedSourceKey, newLinkValues } from '#features/proofs/evidence/catalog.records.ts';
import { publicSkillEvidenceDescriptor } from '#features/proofs/evidence/publicEvidence.records.ts';
import { rawPracticalTest } from '#features/proofs/practical/practicalTest.records.ts';
import { practicalTestDescriptor } from '#features/proofs/practical/testCalls.records.ts';
import { blankProposal } from '#features/proofs/practical/testCommands.records.ts';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { openProofs, type ProofParty } from '../../domain/proofs/proofs.fixtures.ts';
import { addMember } from '../../domain/spaces.ts';

/**
 * Compares the status alone, so the reason given with a refusal may change without breaking these
 * tests.
 */
const refused = (status: number) => expect.objectContaining({ status });
/**
 * The blank values come first, so the ones here win; tests lay their own faults or extras over
 * this in the same way.
 */
const proposal = {
  ...blankProposal,
  action: 'propose' as const,
  skill_name: 'Pasta fresca',
  objective: 'Una sfoglia',
  instructions: 'Descrivila',
};
/**
 * The amount is text, as in a form, and comes back as a number: '80' here is 80 once the test is
 * read.
 */
const paid = { commercial_use_policy: 'paid_use_proposed', commercial_use_compensation: '80' };
/**
 * Gives no consent to commercial use, so accepting a paid proposal with this leaves it
 * 'prohibited' and without compensation. The `id` of the test has to be added.
 */
const accept = {
  action: 'respond',
  accepted: true,
  commercial_use_consent: false,
  note: '',
} as const;
const review = {
  action: 'review',
  review_outcome: 'demonstrated',
  review_note: 'Bene',
  human_review_confirmed: true,
} as const;

async function open() {
  const world = await openProofs();
  const sara = await world.party('sara');
  const company = await world.party('marco', 'ferrerolegno');
  // Every binding is about Sara's tests, whoever is asking; `selection` adds to that, for example
  // the opportunity to link.
  const testsOf = (who: ProofParty, selection = {}) =>
    who.bind(practicalTestDescriptor({ workerId: sara.id, ...selection }), who.services.owned);
  const [hers, theirs] = [testsOf(sara), testsOf(company)];
  // Reads anew on each call and takes the first item, which relies on the newest test being listed
  // first. With no test at all it gives undefined, despite the `!`.
  const latest = async () => (await hers.read()).items[0]!;
  // Takes a test from proposal to 'submitted' and gives its id, ready for a review. The id is read
  // right after proposing, before another test could take the first place.
  async function handIn(by = theirs) {
    await by.choose(proposal);
    const { id } = await latest();
    await hers.choose({ ...accept, id });
    await hers.choose({ action: 'submit', id, submission_text: ' Sottile. ' });
    return id;
  }
  // Binds again on each call, so that it shows what `who` can see now and not what an earlier
  // binding had read.
  const seenBy = async (who: ProofParty) =>
    (await who.bind(publicSkillEvidenceDescriptor, who.services.publicEvidence, sara.acting).read())
      .skills;
  // Sends the whole list of skills, not an addition: `declare('Frontend')` after two names leaves
  // one skill.
  const declare = (...names: string[]) =>
    sara.act('update_worker_profile_core', {
      patch: { technical_skills: names.map((name) => ({ name })) },
    });
  /** One skill twice, and a source that can be linked to both. */
  async function declareDouble() {
    // Two spellings of one skill get two keys, 'front end' and 'frontend', so each can hold its
    // own link and consent.
    await declare('Front-end', 'Frontend');
    const { sources } = (await sara.sources.read()).catalog;
    const { id: source_id, type } = sources.find((one) => one.type === 'portfolio')!;
    return { source_id, evidence_type: type };
  }
  return {
    ...{ ...world, sara, company, hers, theirs, testsOf, latest, handIn, seenBy },
    ...{ declare, declareDouble },
  };
}

it('makes one test of a repeated proposal, and answers with it as it is now', async () => {
  const { db, hers, theirs, latest } = await open();
  // Built once and sent twice: `choose` would build a second command, which would be a second
  // proposal and not a repeat.
  const command = await theirs.build({ ...proposal, ...paid });
  await theirs.send(command);
  await hers.choose({ ...accept, id: (await latest()).id });
  // The repeat comes after the answer, so it must show 'accepted' and the use that was settled,
  // not the paid proposal that the command itself carries.
  expect(await theirs.send(command)).toMatchObject({
    title: 'Prova pratica · Pasta fresca',
    status: 'accepted',
    commercial_use_policy: 'prohibited',
    commercial_use_compensation: null,
  });
  // The same command with other content is no repeat, and is refused instead of being answered
  // with the first test.
  const other = { ...command, objective: 'Altro' };
  await expect(theirs.send(other)).rejects.toEqual(refused(409));
  // Three sends went through, but the repeated one told nobody: one notice for the proposal and
  // one for the response.
  expect(db.all('SELECT type FROM notification')).toEqual([
    { type: 'practical_test_proposed' },
    { type: 'practical_test_response' },
  ]);
});

it('leaves a company its unread notices of a test until it has reviewed what was handed in', async () => {
  const { db, theirs, handIn } = await open();
  // Looks at the notices of both sides together. After `handIn` the one about the proposal is
  // already archived, as the worker has answered it; the review then archives the company's two
  // and leaves just its own.
  const unsettled = () =>
    db.all('SELECT type FROM notification WHERE archived_at IS NULL').map(({ type }) => type);
  const id = await handIn();
  expect(unsettled()).toEqual(['practical_test_response', 'practical_test_submitted']);
  await theirs.choose({ ...review, id });
  expect(unsettled()).toEqual(['practical_test_reviewed']);
});

it('says what is wrong with a proposal, and trusts no test that contradicts itself', async () => {
  const { theirs, latest } = await open();
  // 30.5 is no whole number and 121 is too long. In the third case the paid policy asks for an
  // amount that is empty. All three fail in `build`, before anything is sent.
  for (const [fault, advice] of [
    [{ expected_duration_minutes: '30.5' }, 'durata intera'],
    [{ expected_duration_minutes: '121' }, 'durata intera'],
    [{ ...paid, commercial_use_compensation: '' }, 'compenso positivo'],
  ] as const) {
    await expect(theirs.build({ ...proposal, ...fault })).rejects.toMatchObject({
      advice: expect.stringContaining(advice),
    });
  }
  await theirs.choose({ ...proposal, ...paid });
  const test = await latest();
  // The untouched record has to pass first, or the refusals below would prove nothing about the
  // faults laid over it.
  expect(rawPracticalTest(test)).toBe(true);
  // Takes the open paid proposal out of the last two cases, so that it can't be the reason why
  // they fail.
  const unpaid = { commercial_use_policy: 'prohibited', review_note: 'Bene' };
  for (const fault of [
    { status: 'accepted' },
    { status: 'accepted', commercial_use_policy: 'paid_use_agreed' },
    { opportunity_scope: 'career' },
    { ...unpaid, status: 'reviewed', review_outcome: 'demonstrated' },
    { ...unpaid, status: 'verified', review_outcome: 'not_demonstrated' },
  ]) {
    expect(rawPracticalTest({ ...test, ...fault })).toBe(false);
  }
});

it('is reviewed by neither a viewer, another company, nor the worker acting for theirs', async () => {
  const { party, testsOf, theirs, handIn, command: run, sara } = await open();
  const company = await party('davide', 'fornovesuvio');
  // Has to come before Sara is opened as a party of this company, as she acts there through this
  // membership.
  run((tools) => addMember(tools, company.id, sara.account.id, 'admin'));
  const [forno, saraAtForno] = [testsOf(company), testsOf(await party('sara', 'fornovesuvio'))];
  // `handIn` runs while the argument is made, so the test is already handed in when the review is
  // built.
  const ofForno = await forno.build({ ...review, id: await handIn(forno) });
  // Being an admin isn't enough, since she is the worker under review: 403. Another company gets
  // 404 instead, as if the test did not exist.
  await expect(saraAtForno.send(ofForno)).rejects.toEqual(refused(403));
  await expect(theirs.send(ofForno)).rejects.toEqual(refused(404));
  const viewer = testsOf(await party('irina', 'ferrerolegno'));
  // Built by someone who may review and sent by the viewer, so the refusal comes from the sending
  // and not from the form. The viewer can still read the test.
  const command = await theirs.build({ ...review, id: await handIn() });
  expect(await viewer.read()).toMatchObject({ canManage: false, items: [{ status: 'submitted' }] });
  await expect(viewer.send(command)).rejects.toEqual(refused(403));
});

it('is accepted only for the opportunity that the worker saw', async () => {
  const { db, company, testsOf, hers, latest } = await open();
  const path = { opportunity_scope: 'career', action: 'focuses' };
  const { focuses } = await company.act('get_company_radar_data', path);
  const source = focuses.find(({ type }: { type: string }) => type === 'job');
  await testsOf(company, { source }).choose({ ...proposal, link_source: true });
  const { id } = await latest();
  // Built before the job changes. Raising the revision by one is enough for a 409, since the
  // worker would be accepting something other than what they saw.
  const stale = await hers.build({ ...accept, id });
  db.run('UPDATE job_request SET revision = revision + 1 WHERE id = ?', source.id);
  await expect(hers.send(stale)).rejects.toEqual(refused(409));
  expect((await latest()).source).toMatchObject({ changed: true });
  // Points the test at an opportunity that isn't there. Accepting now fails in `build` with
  // advice, yet declining has to work, or the worker could never settle the proposal.
  db.run(
    `UPDATE proof_practical_test SET source_reference = json_set(source_reference, '$.id', 'x')`,
  );
  await expect(hers.build({ ...accept, id })).rejects.toMatchObject({ advice: expect.any(String) });
  await hers.choose({ ...accept, id, accepted: false });
});

it('backs its own skill only, never more openly than its consent, for visitors and the Radar', async () => {
  const { sara, company, theirs, handIn, seenBy } = await open();
  const source_id = await handIn();
  await theirs.choose({ ...review, id: source_id });
  const wide = { ...newLinkValues, visibility: 'public', use_for_matching: true } as const;
  const link = { ...wide, action: 'link', evidence_type: 'practical_test', source_id } as const;
  const { choose, build, send, read } = sara.testSources;
  const command = await build({ ...link, skill_key: 'pasta fresca' });
  // Swaps the skill inside the finished command, past whatever `build` checks: a test of 'Pasta
  // fresca' can't back 'haccp'.
  const forced = { ...command, payload: { ...command.payload, skill_key: 'haccp' } };
  await expect(send(forced as typeof command)).rejects.toEqual(refused(400));
  await send(command);
  // Unlike a repeated proposal, a repeated link is a conflict and doesn't answer with the first.
  await expect(send(command)).rejects.toEqual(refused(409));

  // Gives what a visitor sees and what the Radar shows, in that order, with undefined where there
  // is no evidence. It asks for the 'career' path because the Radar withholds evidence on others.
  async function shown() {
    const asked = { opportunity_scope: 'career', worker_id: sara.id };
    const { worker } = await company.act('get_company_radar_data', asked);
    return [(await seenBy(company))[0]?.evidence_status, worker.evidence.skills[0]?.status];
  }
  const consent = { action: 'practical', source_id } as const;
  // The link asks to be public, but without consent on the test itself it shows nowhere. Below,
  // the consent is given first and the link is then widened again.
  expect(await shown()).toEqual([undefined, undefined]);
  await choose({ ...wide, ...consent });
  await choose({ ...wide, action: 'update', link_id: (await read()).catalog.links[0]!.id });
  expect(await shown()).toEqual(['verified', 'verified']);
  const target = { target_context_type: 'worker', target_context_id: sara.id };
  await company.act('manage_context_block', { action: 'block', ...target });
  // Narrows the consent while the company is blocked. Widening it afterwards must not widen the
  // link as well: that would take an update of the link, as above.
  await choose({ ...newLinkValues, ...consent });
  await company.act('manage_context_block', { action: 'unblock', ...target });
  await choose({ ...wide, ...consent });
  expect(await shown()).toEqual([undefined, undefined]);
});

it('shows a profile’s source by the narrower audience, and keeps other Radar choices', async () => {
  const { db, befriend, sara, company, seenBy } = await open();
  const { catalog, radar } = await sara.sources.read();
  const source = catalog.sources.find(({ type }) => type === 'portfolio')!;
  const ends = { evidence_type: source.type, source_id: source.id, skill_key: 'banchetti' };
  const values = { ...newLinkValues, visibility: 'public', owner_note: 'Solo mia' } as const;
  await sara.sources.choose({ action: 'link', ...ends, ...values });
  // The link stays public, but the profile now shows the portfolio to followers only. The narrower
  // of the two counts, so the company sees nothing until it is befriended.
  db.update('worker', sara.id, { visibility: { portfolio: 'followers' } });
  expect(await seenBy(company)).toEqual([]);
  befriend(sara, company);
  expect(await seenBy(company)).toMatchObject([
    { evidence_status: 'supported', evidence: [{ source_ref: linkedSourceKey(ends) }] },
  ]);

  // Without its source the link shows nothing and can't be updated, but it stays in the catalog so
  // that the worker can still remove it.
  db.update('worker_profile', sara.id, { portfolio_items: [] });
  expect(await seenBy(company)).toEqual([]);
  const link_id = (await sara.sources.read()).catalog.links[0]!.id;
  await expect(sara.sources.build({ action: 'update', link_id, ...values })).rejects.toThrow(
    'INVALID_OWNER_EVIDENCE_RECEIPT',
  );
  await sara.sources.choose({ action: 'unlink', link_id });

  // The current preference goes in first and `participation` replaces one value of it; the check
  // makes sure that the anonymous signals stay allowed.
  await sara.sources.choose({ ...radar.preference, action: 'radar', participation: 'paused' });
  expect((await sara.sources.read()).radar.preference).toMatchObject({
    participation: 'paused',
    allow_anonymous_signals: true,
  });
});

it('counts a source once for two skills that became one, until it is withdrawn', async () => {
  const { sara, company, seenBy, declare, declareDouble } = await open();
  const source = await declareDouble();
  const wide = { ...newLinkValues, visibility: 'public' } as const;
  for (const skill_key of ['front end', 'frontend']) {
    await sara.sources.choose({ action: 'link', skill_key, ...source, ...wide });
  }
  expect(await seenBy(company)).toHaveLength(2);
  // Both links now belong to one skill. The source must count once there, not twice, although it
  // was linked under each key.
  await declare('Frontend');
  expect(await seenBy(company)).toMatchObject([{ skill_name: 'Frontend', evidence: [{}] }]);
  const [link, ...others] = (await sara.sources.read()).catalog.links;
  expect(others).toEqual([]);
  // Removing the one link that is listed must withdraw the source altogether; a second one left
  // behind would still show it.
  await sara.sources.choose({ action: 'unlink', link_id: link!.id });
  expect(await seenBy(company)).toEqual([]);
});

it('keeps private what a skill keeps so, also after its double with another consent is removed', async () => {
  const { sara, company, seenBy, declare, declareDouble } = await open();
  const source = await declareDouble();
  const ends = { action: 'link', ...source, ...newLinkValues } as const;
  await sara.sources.choose({ ...ends, skill_key: 'frontend', visibility: 'public' });
  await sara.sources.choose({ ...ends, skill_key: 'front end' });
  // One link is public and the other isn't. When their skills become one, the private choice wins.
  await declare('Front-end');
  expect(await seenBy(company)).toEqual([]);

  // Brings both spellings back to remove the private link by itself. The public link that remains
  // must still not show under 'Front-end'.
  await declareDouble();
  const own = (await sara.sources.read()).catalog.links.find(
    (one) => one.skill_key === 'front end',
  );
  await sara.sources.choose({ action: 'unlink', link_id: own!.id });
  await declare('Front-end', 'Cucina');
  expect(await seenBy(company)).toEqual([]);
  // The same source does show under another skill, so it was the skill that was kept private and
  // not the source that was missing.
  await sara.sources.choose({ ...ends, skill_key: 'cucina', visibility: 'public' });
  expect(await seenBy(company)).toMatchObject([{ skill_name: 'Cucina' }]);
});

it('asks no work for a company that rests, and keeps what was accepted or handed in', async () => {
  const { command, company, hers, theirs, latest, handIn } = await open();
  // Builds up three tests in different states: one handed in, one accepted and one merely
  // proposed. `begun` and `late` are built before the pause, so that they meet it when sent.
  const id = await handIn();
  await theirs.choose(proposal);
  const accepted = await latest();
  await hers.choose({ ...accept, id: accepted.id });
  const answer = { action: 'submit', id: accepted.id, submission_text: 'Sottile.' } as const;
  const begun = await hers.build(answer);
  await theirs.choose(proposal);
  const late = await theirs.build(proposal);
  command((tools) => setLifecycleState(tools, company.id, 'paused'));
  // The open proposal is hidden during the pause; the other two stay, newest first.
  expect((await hers.read()).items).toMatchObject([{ id: accepted.id }, { id }]);
  await expect(hers.send(begun)).rejects.toEqual(refused(404));
  await expect(hers.build(answer)).rejects.toMatchObject({
    advice: expect.stringContaining('è in pausa'),
  });
  await expect(theirs.send(late)).rejects.toEqual(refused(403));
  command((tools) => setLifecycleState(tools, company.id, 'active'));
  // All three are back, and `late` added none. The refused submission can now be sent as it is.
  expect((await hers.read()).items).toHaveLength(3);
  await hers.send(begun);
});

it('leaves each side what it has of a test behind a block, and lets nothing go on there', async () => {
  const { sara, company, hers, theirs, latest } = await open();
  await theirs.choose({ ...proposal, ...paid });
  const { id } = await latest();
  const block = (action: 'block' | 'unblock') => {
    const target = { target_context_type: 'worker', target_context_id: sara.id };
    return company.act('manage_context_block', { action, ...target });
  };
  const seen = async () =>
    (await Promise.all([hers.read(), theirs.read()])).map(({ items }) => items.length);
  // Lifts the block again before returning, so that the next step of the test can go on.
  async function seenBehindBlock() {
    await block('block');
    const found = await seen();
    await block('unblock');
    return found;
  }
  async function unread(): Promise<number> {
    const inbox = { action: 'list', limit: 30, include_archived: false };
    return (await sara.act('manage_notification_inbox', inbox)).unread_count;
  }
  await block('block');
  // The proposal disappears for both sides, and its notice no longer counts as unread.
  expect([await seen(), await unread()]).toEqual([[0, 0], 0]);
  await block('unblock');
  expect([await seen(), await unread()]).toEqual([[1, 1], 1]);
  await hers.choose({ ...accept, commercial_use_consent: true, id });
  expect(await seenBehindBlock()).toEqual([0, 0]);
  await hers.choose({ action: 'submit', id, submission_text: 'Sottile.' });
  // Having handed in her work, the worker keeps it behind a block; the company gets that only by
  // reviewing, as the last check shows.
  expect(await seenBehindBlock()).toEqual([1, 0]);

  const late = await theirs.build({ ...review, id });
  await block('block');
  expect(await latest()).toMatchObject({
    submission_text: 'Sottile.',
    commercial_use_compensation: 80,
  });
  // Reading her work is all that the block leaves: a review built earlier is refused, and the same
  // command works once the block is lifted.
  await expect(theirs.send(late)).rejects.toEqual(refused(404));
  await block('unblock');
  await theirs.send(late);
  expect(await seenBehindBlock()).toEqual([1, 1]);
});
