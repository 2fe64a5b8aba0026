/*
 * Calls the company management procedures on a test backend under several logins and checks both
 * the replies and the client's own record checks. Each test starts with open, which finds the
 * company by its alias and puts its id into the payloads. A refused call comes back as a bare
 * status number instead of throwing, so one value can be compared with 403 or read as a reply. The
 * last test damages good replies to show that the client turns them down.
 */
import { expect, it } from 'vitest';
import { companyAnalytics } from '#features/company-management/figures/analytics.records.ts';
import { companyIntelligence } from '#features/company-management/figures/intelligence.records.ts';
import { companyManagement } from '#features/company-management/owner/management.records.ts';
import { ownerOfAlias } from '../../domain/aliases.ts';
import { identityCard } from '../../domain/identities.ts';
import { openTestBackend } from '../../testing.ts';

async function open() {
  const { clientFor, db } = await openTestBackend();
  const companyId = ownerOfAlias(db, 'ferrerolegno')!.context_id;
  /** The reply, or the status of its refusal. */
  async function call(login: string, name: string, rest: object = {}) {
    const client = await clientFor(login);
    const { data, status } = await client.rpc(name, { payload: { companyId, ...rest } });
    return status === 200 ? data : status;
  }
  const read = (login: string) => call(login, 'get_company_management');
  // What goes into rest, such as expected_brand_revision, travels beside the patch and not inside
  // it.
  const save = (login: string, patch: object, rest?: object) =>
    call(login, 'update_company_profile', { patch, ...rest });
  return { db, companyId, call, read, save };
}

it('tells private data to managers only, and lets each role write its own fields', async () => {
  const { read, save } = await open();
  const [own, recruiters] = [await read('giulia'), await read('marco')];
  expect(own.company).toHaveProperty('vat_number');
  expect(recruiters.company).not.toHaveProperty('email');
  // A recruiter's reply that carries the company as the owner reads it must fail the client's
  // check, so leaked private fields do not pass unnoticed.
  expect(companyManagement({ ...recruiters, company: own.company })).toBe(false);
  expect(await read('sara')).toBe(403);

  expect(await save('irina', { description: 'x' })).toBe(403);
  // Rights are judged on the whole patch before the company is changed, so the refused name also
  // keeps the description beside it from being saved.
  expect(await save('marco', { description: 'x', name: 'Altro' })).toBe(403);
  expect(await save('marco', { visibility: { contact_info: 'public' } })).toBe(403);
  // The links as a recruiter reads them keep the website.
  await save('marco', { social_links: recruiters.company.social_links });
  expect((await read('giulia')).company.website).toBe(own.company.website);
});

it('writes the identity card, and merges audiences', async () => {
  const { db, companyId, read, save } = await open();
  const patch = {
    name: 'Ferrero Arredi',
    alias: 'arredi',
    description: 'Tavoli\ne sedie',
    city: 'Asti',
  };
  await save('giulia', { ...patch, visibility: { needs: 'private' } });
  // The headline is the first line of the description: 'Tavoli\ne sedie' gives 'Tavoli'.
  expect(identityCard(db, 'company', companyId)).toMatchObject({
    name: 'Ferrero Arredi',
    alias: 'arredi',
    headline: 'Tavoli',
    city: 'Asti',
  });
  // Only needs was sent, and projects still has its audience, so a patch replaces single audiences
  // and not the whole set.
  const { visibility } = (await read('giulia')).company;
  expect(visibility).toMatchObject({ needs: 'private', projects: 'public' });
});

it.each([
  { alias: 'saraconti' },
  { alias: '' },
  { name: '  ' },
  { social_links: { website: 'javascript:alert(1)' } },
  { logo_asset_id: crypto.randomUUID() },
  { profile_layout: { order: [], hidden: ['reality'], featured: [], variants: {} } },
])('refuses %j', async (patch) => {
  const { save } = await open();
  // The revision matters to the logo case: with a stale one the handler would answer 409 before it
  // looked at the asset id.
  expect(await save('giulia', patch, { expected_brand_revision: 1 })).toBe(400);
});

it('refuses a picture that is written over a newer one', async () => {
  const { read, save } = await open();
  const asSeen = { expected_brand_revision: (await read('giulia')).company.brand_revision };
  expect(await save('marco', { cover_asset_id: null }, asSeen)).toMatchObject({ ok: true });
  // The cover saved just before moved the shared brand revision, so this save is stale although it
  // touches another picture.
  expect(await save('giulia', { logo_asset_id: null }, asSeen)).toBe(409);
  expect((await read('giulia')).company.logo_asset_id).not.toBeNull();
});

it('gives figures that add up, and the client takes no others', async () => {
  const { call } = await open();
  for (const name of ['get_company_analytics', 'get_company_intelligence_data']) {
    expect(await call('irina', name)).toBe(403);
  }
  const month = await call('marco', 'get_company_analytics');
  const year = await call('marco', 'get_company_analytics', { days: 365 });
  expect(year.kpis.profile_views).toBeGreaterThan(month.kpis.profile_views);
  expect(month.content_performance[0]).toMatchObject({
    target_type: 'company_project',
    interests: 2,
  });
  // Each case spoils one part of a good reply. The reversed timeline keeps every entry and every
  // sum, so only its order can give it away.
  for (const wrong of [
    { timeline: month.timeline.slice(1) },
    { timeline: month.timeline.toReversed() },
    { kpis: { ...month.kpis, profile_views: month.kpis.profile_views + 1 } },
    { kpis: { ...month.kpis, applications: 0 } },
  ]) {
    expect(companyAnalytics({ ...month, ...wrong })).toBe(false);
  }

  const report = await call('giulia', 'get_company_intelligence_data');
  // With no applications in the report, the case below that sets them to 0 would change nothing
  // and prove nothing.
  expect(report.metrics.applications).toBeGreaterThan(0);
  for (const wrong of [
    { job_performance: report.job_performance.slice(1) },
    { coverage: { ...report.coverage, signals: !report.coverage.radar } },
    { metrics: { ...report.metrics, job_views: 0 } },
    { metrics: { ...report.metrics, applications: 0 } },
  ]) {
    expect(companyIntelligence({ ...report, ...wrong })).toBe(false);
  }
});
