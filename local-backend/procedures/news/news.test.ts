/*
 * Follows one article through `manage_news`: refused, published, listed by topic and withdrawn.
 * The steps build on one another, since the later ones use the id and the revision that the
 * publication left behind.
 */
import { expect, it } from 'vitest';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

const article = {
  title: 'Nuove regole per i tirocini',
  url: 'https://lavoro.example/tirocini',
  source: 'Lavoro',
  summary: 'Che cosa cambia da gennaio.',
  category: 'normativa',
  published_date: '2026-01-10T08:00:00+01:00',
  rights_confirmed: true,
};

it('lists by topic what the editorial team publishes, and nobody else does', async () => {
  const { person, db } = await openPeople();
  // Articles that the world brings along would spoil the exact lists below.
  db.run('DELETE FROM news_article');
  const [admin, sara] = await Promise.all([person('admin'), person('sara')]);
  const article_id = crypto.randomUUID();
  const publish = {
    action: 'publish',
    article_id,
    expected_revision: 0,
    mutation_id: crypto.randomUUID(),
    article,
  };
  expect(await sara.act('manage_news', publish)).toBe(403);
  const unsafe = { ...publish, article: { ...article, url: 'http://lavoro.example' } };
  expect(await admin.act('manage_news', unsafe)).toBe(400);
  // Both rounds send the same `mutation_id`. The second gets the reply of the first, where a new
  // command for this id would be refused as already published.
  for (let time = 0; time < 2; time += 1) {
    const written = { article_id, revision: 1, context_id: admin.party.id };
    expect(await admin.act('manage_news', publish)).toMatchObject(written);
  }

  const list = (categories: string[]) => sara.act('manage_news', { action: 'list', categories });
  // The date was sent as 08:00 at one hour ahead of UTC, and comes back as 07:00 in UTC.
  expect(await list([])).toMatchObject({
    items: [{ id: article_id, published_date: '2026-01-10T07:00:00.000Z', revision: 1 }],
    can_publish: false,
    has_more: false,
  });
  // An article needs to be in only one of the topics asked for.
  expect((await list(['normativa', 'hr'])).items).toHaveLength(1);
  expect((await list(['hr'])).items).toEqual([]);

  const unpublish = { ...publish, action: 'unpublish', article: undefined };
  const mutation_id = crypto.randomUUID();
  expect(
    await admin.act('manage_news', { ...unpublish, mutation_id, expected_revision: 1 }),
  ).toMatchObject({ revision: 2 });
  // A new `mutation_id` makes this a command of its own and not a repetition. The article is at
  // revision 2 by now, so expecting 1 comes too late.
  const late = { ...unpublish, mutation_id: crypto.randomUUID(), expected_revision: 1 };
  expect(await admin.act('manage_news', late)).toBe(409);
  expect((await list([])).items).toEqual([]);
});
