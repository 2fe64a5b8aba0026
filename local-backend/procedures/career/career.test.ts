/*
 * Runs the career procedures against a test backend and reads the results mostly through the
 * client's own adapters, so both ends of a call are exercised together. signIn gives a test its
 * client, its worker context and those adapters. A test then writes straight to the tables or
 * moves the clock, and compares the figures it reads afterwards, so the setup has to come before
 * the read it should affect. The cases cover visit counts, skill matching, the client's
 * validators, proofs, the refusal of companies and the life of a CV.
 */
import { expect, it } from 'vitest';
import { validateWorkerAnalytics } from '#features/career/analytics/analytics.records.ts';
import { createCvDocumentsAdapter } from '#features/career/cv/studio/cvDocuments.adapter.ts';
import { defaultCvConfig } from '#features/career/cv/templates/cv.records.ts';
import { validateWorkerProgress } from '#features/career/progress/progress.records.ts';
import { toSkillMatching } from '#features/career/skills/skillMatching.records.ts';
import { createWorkerProfileAdapter } from '#features/worker-editor/adapter/workerProfile.adapter.ts';
import { day } from '../../core/clock.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { countVisit } from '../../domain/workers/visits.ts';
import { demoAccountId } from '../../seed/people.ts';
import { openTestBackend } from '../../testing.ts';

type Backend = Awaited<ReturnType<typeof openTestBackend>>;

/**
 * Takes the contexts of a demo account by position: the first serves as the worker context, the
 * second as the company. An account with a single context leaves company undefined, so a test that
 * needs it has to sign in somebody who has both.
 */
async function signIn(backend: Backend, login: string) {
  const client = await backend.clientFor(login);
  const [own, company] = contextsOf(backend.db, demoAccountId(login));
  const me = { context_type: 'worker', context_id: own!.id } as const;
  const worker = createWorkerProfileAdapter(client as never);
  // Every read names the signed-in worker's own context; a test that passes no scope gets the
  // career figures, which are the ones with skills and proofs.
  const analytics = (opportunity_scope: 'career' | 'flash' = 'career') =>
    worker.getWorkerAnalyticsData({ ...me, opportunity_scope });
  return { client, me, company, worker, analytics, cvs: createCvDocumentsAdapter(client as never) };
}

it('counts visits by UTC day, and each visitor once', async () => {
  const backend = await openTestBackend();
  const { me } = await signIn(backend, 'sara');
  const now = Date.now();
  // Visits already in the table would add to the exact counts expected below.
  backend.db.run('DELETE FROM worker_profile_view');
  // The windows include today, so 90 days reach back to day 89: the visit of day 90 drops out and
  // five remain. In the same way 30 days leave out day 30 and keep 7, 6 and 0, while 7 days keep 6
  // and 0. Day 7 then belongs to the week before.
  for (const [daysAgo, id] of [
    [90, 'a'],
    [89, 'a'],
    [30, 'c'],
    [7, 'a'],
    [6, 'a'],
    [0, 'b'],
  ] as const) {
    // The rows run from the oldest to today, so the last pass leaves the clock at now, and the
    // read below measures its windows from there.
    backend.clock.fix(now - daysAgo * day);
    backend.command((tools) =>
      countVisit(tools, { type: 'worker', id, accountId: id }, me.context_id),
    );
  }
  const { stats } = await (await signIn(backend, 'sara')).analytics();
  // Within 30 days visitor a came on days 7 and 6 and b on day 0: three views, two viewers. The
  // change sets the two views of this week against the one of the week before, (2 - 1) / 1, which
  // gives 100 percent.
  expect(stats).toMatchObject({
    ...{ total_views_90d: 5, views_30d: 3, views_7d: 2, previous_views_7d: 1 },
    ...{ unique_viewers_30d: 2, views_change_percent: 100 },
  });
});

it('compares skills whatever their case, and never takes a lower level for enough', async () => {
  const backend = await openTestBackend();
  const { me, analytics } = await signIn(backend, 'sara');
  // The awkward entries are deliberate: Excel twice with different levels, a name without its
  // accent and with a line break at the end, a blank name, and enough fillers to pass 200 distinct
  // names.
  const technical_skills = [
    { name: 'EXCEL', level: 'base' },
    { name: 'excel', level: 'esperto' },
    { name: 'Contabilita\n' },
    { name: '  ' },
    ...Array.from({ length: 210 }, (_, at) => ({ name: `Altro ${at}` })),
  ];
  backend.db.update('worker_profile', me.context_id, { technical_skills });
  // The last two entries differ only in case and count as one skill, so each request asks for
  // three skills, not four.
  const wanted = [
    { skill_name: 'Excel', required_level: 'avanzato' },
    { skill_name: 'Contabilità' },
    { skill_name: 'Saldatura', is_mandatory: true },
    { skill_name: 'saldatura' },
  ];
  // Every request gets the same list, so the totals below are plain multiples of the number of
  // requests analysed.
  backend.db.run(
    "UPDATE job_request SET details = json_set(details, '$.required_skills', json(?))",
    JSON.stringify(wanted),
  );
  const report = toSkillMatching(await analytics(), { ...me, isReady: true });
  const count = report.sample.analyzed;
  // With no request analysed the multiples below would all be zero and the coverage would prove
  // nothing.
  expect(count).toBeGreaterThan(0);
  expect(report.skills).toHaveLength(200);
  // Per request, Contabilità is satisfied because it asks for no level and the missing accent does
  // not matter; Saldatura is missing. Excel is only partial: its current level is base, from the
  // first of the two entries, and the later esperto does not lift it to the avanzato required.
  expect(report).toMatchObject({
    coverage: { total: 3 * count, satisfied: count, partial: count, missing: count },
    missing: [{ name: 'Saldatura', count }],
    gaps: [{ name: 'Excel', current: 'base', required: 'avanzato' }],
    strengths: [{ name: 'Contabilità' }],
  });
});

it('takes a sector of the profile for a skill without a level', async () => {
  const { analytics } = await signIn(await openTestBackend(), 'giulia');
  const { missing_skills, level_gaps, current_skills } = (await analytics()).skill_gap!;
  // The sector is not listed among the declared skills, yet it also keeps the skill from being
  // reported as missing on the next line. What remains is a gap in level.
  expect(current_skills.map(({ name }) => name)).not.toContain('Falegnameria');
  expect(missing_skills.map(({ name }) => name)).not.toContain('Falegnameria');
  // The gap itself must exist: if find returned nothing, the optional chain would give undefined,
  // and toBeNull accepts null alone.
  expect(level_gaps.find(({ name }) => name === 'Falegnameria')?.current_level).toBeNull();
});

it('has figures that the client takes, and it refuses them for one difference', async () => {
  const { me, worker, analytics } = await signIn(await openTestBackend(), 'luca');
  const [career, flash] = [await analytics(), await analytics('flash')];
  const progress = await worker.getWorkerProgressData(me);
  // Two procedures report the same checklist, so the figures of one page cannot differ from those
  // of the other.
  expect(progress.checklist).toEqual(career.profile_completeness);
  // The validator is told which worker and scope were asked for, and refuses sound figures that
  // answer another question.
  expect(() => validateWorkerAnalytics(flash, me.context_id, 'career')).toThrow('INVALID');
  expect(() => validateWorkerAnalytics(career, 'another', 'career')).toThrow('INVALID');

  // Changes a deep copy, so that one fault does not carry over into the next and each refusal has
  // a single cause.
  const changed = <T>(value: T, change: (copy: T) => unknown) => {
    const copy = structuredClone(value);
    change(copy);
    return copy;
  };
  // Each entry breaks one agreement within the figures, such as a day's count against the totals,
  // two days with one date, a creation time one millisecond past the end of the period, or the
  // order of the checklist. The last removes the proofs, which may be null for flash but not for
  // career.
  const faults: ((data: typeof career) => unknown)[] = [
    (data) => (data.daily_views[0]!.count += 1),
    (data) => (data.daily_views[3]!.date = data.daily_views[2]!.date),
    (data) => (data.generated_at = new Date(Date.parse(data.period.to) + 1).toISOString()),
    (data) => (data.stats.pending_applications += 1),
    (data) => (data.stats.success_rate = 12.3),
    (data) => (data.funnel.signals_30d += 1),
    (data) => (data.profile_completeness.items = data.profile_completeness.items.toReversed()),
    (data) => (data.professional_events.timeline[1] = data.professional_events.timeline[0]!),
    (data) => (data.skill_gap!.coverage.missing += 1),
    (data) => (data.evidence_analytics!.summary.verified_skills += 1),
    (data) => (data.evidence_analytics = null),
  ];
  for (const fault of faults) {
    const read = () => validateWorkerAnalytics(changed(career, fault), me.context_id, 'career');
    expect(read).toThrow('INVALID_WORKER_ANALYTICS');
  }
  const progressFaults: ((data: typeof progress) => unknown)[] = [
    (data) => data.checklist.items.pop(),
    (data) => (data.milestones[0]!.current = 3),
    (data) => (data.summary.earned_milestones += 1),
    (data) => Object.assign(data.metrics, { posts: 0 }),
  ];
  for (const fault of progressFaults) {
    const read = () => validateWorkerProgress(changed(progress, fault), me.context_id);
    expect(read).toThrow('INVALID_WORKER_PROGRESS');
  }
  // A title of the wrong type is no reason to refuse: the milestone stays, and all seven are still
  // there.
  const untitled = changed(progress, ({ milestones: [first] }) =>
    Object.assign(first!, { title: 7 }),
  );
  expect(validateWorkerProgress(untitled, me.context_id).milestones).toHaveLength(7);
});

it('counts a proof only while its source is in the profile', async () => {
  const backend = await openTestBackend();
  const { me, worker } = await signIn(backend, 'sara');
  backend.db.run('DELETE FROM proof_evidence');
  backend.db.update('worker_profile', me.context_id, {
    technical_skills: [{ name: 'Caffè / bar' }, { name: 'Excel' }],
    portfolio_items: [{ id: 'p1', title: 'Il chiosco' }],
  });
  // The key caffe bar has to meet the skill written Caffè / bar, so the accent and the slash play
  // no part in the match.
  backend.db.insert('proof_evidence', {
    ...{ id: 'e1', worker_id: me.context_id, skill_key: 'caffe bar', skill_name: 'Caffè / bar' },
    ...{ evidence_type: 'portfolio', source_id: 'p1', verification_status: 'linked' },
    ...{ visibility: 'private', use_for_matching: 0, public_note: '', owner_note: '' },
  });
  const summary = async () => (await worker.getWorkerEvidenceAnalytics(me)).summary;
  // One of the two declared skills has a proof, hence 50 percent.
  expect(await summary()).toMatchObject({ supported_skills: 1, evidence_coverage_percent: 50 });
  // Only the portfolio changes. The proof's row is still stored, but its source p1 is gone, so
  // both skills count as unproven.
  backend.db.update('worker_profile', me.context_id, { portfolio_items: [] });
  expect(await summary()).toMatchObject({ unproven_skills: 2 });
});

it('gives a company no figures', async () => {
  const { client, company } = await signIn(await openTestBackend(), 'marco');
  const payload = { context_type: 'company', context_id: company!.id };
  // Called through the bare client so that the status can be read from the response.
  expect((await client.rpc('get_worker_progress_data', { payload })).status).toBe(403);
  const asked = { payload: { ...payload, opportunity_scope: 'flash' } };
  expect((await client.rpc('get_worker_analytics_data', asked)).status).toBe(403);
});

it('keeps a CV once, for its owner only, until it is deleted or they are erased', async () => {
  const backend = await openTestBackend();
  const [{ me, cvs }, marco] = [await signIn(backend, 'sara'), await signIn(backend, 'marco')];
  // Each call makes a new request_id, so two uploads are two requests even with equal content. To
  // repeat a request, the same object has to be sent again.
  const upload = (content = '%PDF-1.4 cv') => ({
    ...{ ...me, title: 'CV', contact_options: defaultCvConfig.contact },
    file: new Blob([content]),
    request_id: crypto.randomUUID(),
  });
  const kept = () => backend.db.all("SELECT 1 FROM media_use WHERE used_by LIKE 'worker-cv:%'");
  // The content decides, not the title: bytes that do not begin like a PDF are refused.
  await expect(cvs.saveCvDocument(upload('<html>'))).rejects.toMatchObject({ status: 400 });

  const first = upload();
  const { id, version } = await cvs.saveCvDocument(first);
  // The same request_id returns the CV already stored, with its version unchanged.
  expect(await cvs.saveCvDocument(first)).toMatchObject({ id, version });
  const foreign = marco.cvs.getCvDocumentUrl({ ...marco.me, id });
  await expect(foreign).rejects.toMatchObject({ status: 404 });

  const seen = { ...me, id, expected_version: version };
  await cvs.archiveCvDocument(seen);
  // Archiving raised the version, so the one seen before it no longer allows a deletion.
  await expect(cvs.deleteCvDocument(seen)).rejects.toMatchObject({ status: 409 });
  expect(await cvs.listCvDocuments(me)).toEqual([]);
  const [archived] = await cvs.listCvDocuments({ ...me, include_archived: true });
  await cvs.deleteCvDocument({ ...seen, expected_version: archived!.version });
  // Deleting again with the same version is accepted, so a client that lost the first answer can
  // simply repeat it.
  await cvs.deleteCvDocument({ ...seen, expected_version: archived!.version });
  expect(kept()).toEqual([]);

  await cvs.saveCvDocument(upload());
  expect(kept()).toHaveLength(1);
  // Detaching the account is all the test does here; the CV and the use of its file both have to
  // go as a result.
  backend.db.update('worker', me.context_id, { account_id: null });
  expect([...kept(), ...backend.db.all('SELECT 1 FROM career_cv')]).toEqual([]);
});
