/*
 * Has the admin publish the demo articles, each dated by the clock set just before.
 */
import { newId } from '../core/tools.ts';
import { articles } from './news.ts';
import { defineSeed } from './world.ts';

export default defineSeed(async ({ backend, daysAgo, through }) => {
  const editor = through('admin');
  for (const [index, [category, days, source, title, summary]] of articles.entries()) {
    // The hour runs through 06, 07 and 08, so one leading zero is enough.
    daysAgo(days, `0${6 + (index % 3)}:30`);
    // Turns a source such as "La Voce" into `lavoce` for the address.
    const site = source.toLowerCase().replaceAll(/\W/g, '');
    await editor.act('manage_news', {
      action: 'publish',
      article_id: newId(),
      expected_revision: 0,
      mutation_id: newId(),
      article: {
        title,
        source,
        summary,
        category,
        url: `https://${site}.example/notizie/${index + 1}`,
        published_date: backend.clock.now(),
        rights_confirmed: true,
      },
    });
  }
});
