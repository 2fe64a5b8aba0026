/*
 * Checks what visitors, connections, anonymous readers and the team get from a company's public
 * page, and what they may send to it. The helpers in open pass replies through the client's own
 * validators together with the request that was made, so a badly shaped reply fails a test even
 * where no expectation names the field. Some tests change data directly to reach a state quickly
 * and then read it through the procedures. Page hints are counted from the start of a test, so
 * their expected numbers build up step by step.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import {
  type ContentRequest,
  readCompanyPublicContent,
} from '#features/company-profile/content/content.records.ts';
import { validateCompanyPublicProjection } from '#features/company-profile/page/projection.records.ts';
import type { Value } from '../../core/database.ts';
import { changeCompanyPage, writeCompany } from '../../domain/companies/changes.ts';
import { findCompany } from '../../domain/companies/profiles.ts';
import { writeRealityCard } from '../../domain/companies/reality.ts';
import { block } from '../../domain/network.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

async function open(login = 'giulia', alias = 'ferrerolegno') {
  const world = await openPeople();
  const [company, visitor] = [await world.person(login, alias), await world.person('chiara')];
  const { id } = company.party;
  const target = { context_type: 'company', context_id: id } as const;
  return {
    ...world,
    id,
    target,
    company,
    visitor,
    // Changes the company below the procedures, so no rights are checked and a test can set
    // whatever state it needs.
    write: (change: Record<string, Value>) =>
      world.command((tools) => writeCompany(tools, id, change)),
    page: async (who: Person, preview?: true) =>
      validateCompanyPublicProjection(
        await who.look('get_public_company_profile', { ...target, public_preview: preview }),
        id,
        preview,
      ),
    async content(who: Person, part: Partial<ContentRequest>) {
      // The part comes last, so a test can replace the action and the limit as well as add a
      // cursor.
      const asked = { ...target, ...who.viewing, action: 'posts', limit: 20, ...part } as const;
      const reply = await who.call('get_company_public_content', asked);
      // The reader gets the same request that was sent, with the account that should have been
      // answered, and can hold the reply against both.
      return readCompanyPublicContent(reply, { ...asked, expected_account_id: who.account.id });
    },
    // Counts only the hints with this company's key, so changes to others do not disturb the
    // numbers.
    pageHints: () =>
      world.hints.filter(
        ({ channel, key }) => channel.event === 'company_profile_changed' && key === id,
      ).length,
  };
}

describe('who sees what', () => {
  it('opens what is shared with connections to them alone, and not to the preview', async () => {
    const { page, visitor, company, befriend, target } = await open('ahmed', 'solediponente');
    const anonymous = await visitor.call('get_anonymous_company_profile', target);
    // Three readers without a connection: a visitor, the company looking at its own preview, and
    // the anonymous page.
    for (const closed of [await page(visitor), await page(company, true), anonymous]) {
      // The search runs over the whole reply as text, so a private word is found in whatever field
      // it turns up.
      expect(JSON.stringify(closed)).not.toMatch(
        /sempre legati|solediponente\.example|Pegli|Furgone/,
      );
      expect(closed.collective_agreements).toEqual([]);
    }
    befriend(company, visitor);
    expect(await page(visitor)).toMatchObject({
      company: { contact_info: { email: 'ufficio@solediponente.example' } },
      reality: { available: true },
      publicData: { projects: [{ title: 'Comunità energetica di Pegli' }] },
    });
    const preview = { ...target, public_preview: true };
    // The preview is not open to a visitor, even one who is now connected.
    expect(await visitor.look('get_public_company_profile', preview)).toBe(404);
  });

  it('keeps drafts, internal projects, private data and a paused Ririzud Izad inside', async () => {
    const { page, visitor, command, id } = await open();
    // The last alternative matches field names and not values, so even an empty budget field would
    // fail.
    expect(JSON.stringify(await page(visitor))).not.toMatch(/capannone|acquisti|Segherie|budget_/);
    command((tools) => writeRealityCard(tools, id, 'paused'));
    // The reply says that the card is unavailable and does not tell that it was paused.
    expect((await page(visitor)).reality).toEqual({
      available: false,
      status: 'unavailable',
      card: null,
    });
  });

  it('shows of a paused company its name only, and its logo to the team alone', async () => {
    const { page, visitor, company, write, target, db, id } = await open();
    // The logo's id is taken before the pause, so the same request can be repeated afterwards.
    const body = { ...target, action: 'get_profile_url', id: findCompany(db, id)!.logo_asset_id };
    const seesLogo = async ({ client }: Person, name = 'company-profile-assets') =>
      (await client.functions.invoke(name, { body })).error === null;
    expect(await seesLogo(visitor)).toBe(true);
    write({ lifecycle_state: 'paused' });
    expect(Object.keys((await page(visitor)).company)).toEqual([
      'id',
      'name',
      'alias',
      'lifecycle_state',
    ]);
    expect(
      await visitor.look('get_company_public_content', { ...target, action: 'jobs', limit: 20 }),
    ).toBe(404);
    expect(await seesLogo(visitor)).toBe(false);
    // The public address of the assets is closed too, so knowing the id does not help a visitor.
    expect(await seesLogo(visitor, 'company-profile-assets/public')).toBe(false);
    expect(await seesLogo(company)).toBe(true);
  });

  it('does not exist across a block', async () => {
    const { visitor, company, command, target } = await open();
    command((tools) => block(tools, company.party, visitor.party));
    for (const read of [
      'public_company_profile',
      'company_reality',
      'company_profile_realtime_channel',
    ]) {
      // A blocked visitor gets 404 and not 403, so the reply does not admit that the company is
      // there.
      expect(await visitor.look(`get_${read}`, target)).toBe(404);
    }
    expect(await visitor.call('get_public_company_profile', target)).toBe(404);
  });
});

it('hints only at what visitors would see, and stores nothing that their page would refuse', async () => {
  const { write, pageHints, command, id, db } = await open();
  write({ vat_number: '00000000000' });
  // Visitors never see the VAT number, so changing it gives their pages no reason to load again.
  expect(pageHints()).toBe(0);
  write({ culture_description: 'Legno vivo.' });
  expect(pageHints()).toBe(1);
  // Writes a list that holds null, which the page's check refuses, so the change has to fail as a
  // whole.
  const spoil = () =>
    db.run(`UPDATE company_need SET capabilities = '[null]' WHERE company_id = ?`, id);
  expect(() => command((tools) => changeCompanyPage(tools, id, spoil))).toThrow(
    /invalid_company_profile/,
  );
  expect(() => command((tools) => writeRealityCard(tools, id, 'draft', {}))).toThrow(
    /invalid_reality/,
  );
  // Neither failed change has sent a hint, so the count is still the 1 from the culture text.
  expect(pageHints()).toBe(1);
});

it('hints at a repost, also when its post goes, and at a post that moderators take away', async () => {
  const { company, visitor, pageHints, person } = await open();
  const { id: post_id } = await visitor.publish({});
  await company.act('manage_post_repost', { action: 'set', post_id, reposted: true });
  expect(pageHints()).toBe(1);
  const { id: content_id } = await company.publish({});
  await visitor.act('report_post_content', { content_type: 'post', content_id, reason: 'spam' });
  const admin = await person('admin');
  const moderate = (payload: object) => admin.call('manage_post_moderation', payload);
  const [{ id }] = (await moderate({ action: 'list_reports' })).items;
  // Neither the report nor the post has changed since it was made, so both are at their first
  // revision.
  const expected = { expected_revision: 1, expected_content_revision: 1 };
  await moderate({ action: 'review_report', id, status: 'actioned', ...expected });
  // Two more than before: one for the company's own post and one for its removal by the moderator.
  expect(pageHints()).toBe(3);
  await visitor.act('manage_post', { action: 'delete', post_id, expected_revision: 1 });
  // The deleted post belongs to the visitor, but the company had reposted it, so the company's
  // page changes too.
  expect(pageHints()).toBe(4);
});

describe('content', () => {
  it('pages through posts under one scope while a new one appears', async () => {
    const { company, visitor, content, clock } = await open();
    for (const [words, privacy] of [
      ['uno', 'public'],
      ['due', 'followers'],
      ['tre', 'public'],
      ['quattro', 'public'],
    ]) {
      // Moving the clock gives each post a time of its own, which makes their order certain.
      clock.advance(1000);
      await company.publish({ content: words, privacy });
    }
    const first = await content(visitor, { limit: 2 });
    // Appears between the two pages and must neither show up on the second nor push a post onto it
    // twice.
    await company.publish({ content: 'cinque' });
    const second = await content(visitor, { limit: 2, cursor: first.next_cursor });
    // The first page holds 'quattro' and 'tre', the second only 'uno'. The post for followers is
    // left out, and so is the one published after the first page was read.
    expect([...first.items, ...second.items]).toMatchObject(
      ['quattro', 'tre', 'uno'].map((words) => ({ content: words })),
    );
    expect(second.has_more).toBe(false);
    // The four public posts, now with the new one. The post for followers does not count in the
    // preview, even for the company itself.
    expect((await content(company, { public_preview: true })).summary.count).toBe(4);
  });

  it('lists the jobs and reviews that the page counts, and gives a job only while it is open', async () => {
    const { visitor, content, page, db } = await open();
    const { counts, reviewsSummary } = await page(visitor);
    const jobs = await content(visitor, { action: 'jobs' });
    expect(jobs.items).toHaveLength(counts!.jobs!);
    const reviews = await content(visitor, { action: 'reviews', limit: 1 });
    // The summary covers all reviews although the page holds just one, so it must equal the one on
    // the profile.
    expect(reviews.summary).toEqual(reviewsSummary);
    const next = await content(visitor, {
      action: 'reviews',
      limit: 1,
      cursor: reviews.next_cursor,
    });
    expect(next.items[0]!.id).not.toBe(reviews.items[0]!.id);

    const one = { action: 'jobs', job_id: jobs.items[1]!.id } as const;
    // Asked for by its id, a job has the same shape and values as in the list.
    expect((await content(visitor, one)).items).toEqual([jobs.items[1]]);
    db.update('job_request', one.job_id, { status: 'cancellata' });
    // The job is no longer open, so asking for it ends in an error and not in an empty list.
    await expect(content(visitor, one)).rejects.toMatchObject({
      code: 'INVALID_COMPANY_JOB_DETAIL',
    });
  });
});

it('stores a request once, refuses what the page does not offer, and erases it with its sender', async () => {
  const { visitor, company, id, db, write } = await open();
  const sender = {
    companyId: id,
    workerProfileId: visitor.party.id,
    client_request_id: crypto.randomUUID(),
  };
  const request = {
    ...sender,
    action: 'create',
    type: 'collaboration',
    source: 'search',
    message: 'Un’idea\n 🌲',
  };
  const send = (change = {}, who = visitor) =>
    who.call('manage_company_inbound_requests', { ...request, ...change });
  // Asks only whether a request with this id has arrived, and sends nothing.
  const verify = () =>
    visitor.call('manage_company_inbound_requests', { ...sender, action: 'receipt' });
  expect((await verify()).requests).toEqual([]);
  const { requests } = await send();
  expect(requests).toMatchObject([{ message: request.message }]);

  write({ accepts_collaboration_proposals: false });
  // A repeat gets the stored request back although the company has stopped accepting proposals, so
  // a client that missed the first reply still learns that it worked.
  expect((await send()).requests).toEqual(requests);
  expect((await verify()).requests).toEqual(requests);
  // The same id with another message is no repeat, so it is refused and the stored text stays.
  expect(await send({ message: 'Un’altra' })).toBe(409);
  const client_request_id = crypto.randomUUID();
  const draft = db.get<{ id: string }>("SELECT id FROM company_need WHERE status = 'draft'")!;
  // A new id makes it a new request, and that kind is no longer accepted.
  expect(await send({ client_request_id })).toBe(409);
  // A need that is still a draft is not on offer, so nobody can answer it.
  expect(await send({ client_request_id, type: 'need_interest', companyNeedId: draft.id })).toBe(
    409,
  );
  expect(await send({ client_request_id }, company)).toBe(403);
  // One notification in all: the repeat added none, and neither did the refused attempts.
  expect(db.all('SELECT recipient_context_id AS id FROM notification')).toEqual([{ id }]);

  // Taking the account from the worker's profile is enough to make the requests go, with no
  // further step here.
  db.update('worker', visitor.party.id, { account_id: null });
  expect(db.all('SELECT 1 FROM company_request WHERE worker_id = ?', visitor.party.id)).toEqual([]);
});

it('counts a visitor once in half an hour, and the team never', async () => {
  const { visitor, person, id, clock } = await open();
  const visit = async ({ call, party }: Person) => {
    const actor = { actorContextType: party.type, actorContextId: party.id };
    const event = { companyId: id, eventType: 'profile_view', targetType: 'company', ...actor };
    return (await call('track_company_insight_event', event)).counted;
  };
  // The visits run one after the other, so the first counts, the second falls into the same half
  // hour, and the third comes from the team.
  expect([await visit(visitor), await visit(visitor), await visit(await person('marco'))]).toEqual([
    true,
    false,
    false,
  ]);
  // 31 minutes is just past the half hour, so the visitor counts again.
  clock.advance(31 * 60_000);
  expect(await visit(visitor)).toBe(true);
});

it('takes a logo from those who edit the company, shows it to nobody else, and lets it go', async () => {
  const { company, person, visitor, target } = await open();
  // A refusal leaves data null, which is how the checks below tell it from a reply.
  const ask = async ({ client }: Person, body: object) =>
    (await client.functions.invoke('company-profile-assets', { body })).data;
  const upload = { ...target, action: 'save', purpose: 'logo', request_id: crypto.randomUUID() };
  const form = new FormData();
  for (const [name, value] of Object.entries(upload)) form.append(name, value);
  const bytes = readFileSync(new URL('../../seed/pictures/ferrerolegno.png', import.meta.url));
  // The file goes in without a type and under a name with no extension, so nothing in the form
  // says what kind of picture it is.
  form.append('file', new Blob([bytes]), 'asset');

  // Belonging to the team is not enough: a viewer may not upload.
  expect(await ask(await person('irina', 'ferrerolegno'), form)).toBeNull();
  const { item } = await ask(company, form);
  // The request id finds the finished upload again, which helps a client that lost the reply.
  expect(await ask(company, { ...upload, action: 'get_status' })).toMatchObject({ item });
  const about = (action: string) => ({ ...target, action, id: item.id });
  // The picture is stored, but no patch has made it the company's logo, so a visitor gets nothing.
  expect(await ask(visitor, about('get_profile_url'))).toBeNull();
  // The type cannot come from what the form said, so it has to be read from the picture's bytes.
  expect(await ask(company, about('get_url'))).toMatchObject({ mime_type: 'image/png' });
  expect(await ask(company, about('delete'))).toEqual({ success: true });
  expect(await ask(company, about('get_url'))).toBeNull();
});
