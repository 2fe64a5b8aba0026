import { newId } from '../core/tools.ts';
import { articles } from './news.ts';
import { defineSeed } from './world.ts';

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const editor = as('admin');
  const { id: context_id } = backend.db.get<{ id: string }>(
    'SELECT id FROM worker WHERE account_id = ?',
    editor.accountId,
  )!;
  for (const [index, [category, days, source, title, summary]] of articles.entries()) {
    daysAgo(days, `0${6 + (index % 3)}:30`);
    const site = source.toLowerCase().replaceAll(/\W/g, '');
    await editor.call('manage_news', {
      context_type: 'worker',
      context_id,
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
