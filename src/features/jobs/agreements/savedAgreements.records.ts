import { distinct, exact, flag, having, list, text } from '#core/data/exact.ts';
import { keepOnly, pageNumber, type SavedResults } from '#storage/snapshots/secondary.records.ts';

const answer = having({
  items: distinct(
    list(having({ id: text(1, 120, /^[\w-]+$/), title: text(0, 300) }), 20),
    ({ id }) => id,
  ),
  has_more: flag,
});

/** What the saved list keeps of each agreement. */
export const savedAgreements: SavedResults<{ page: number }> = {
  page: 'agreements',
  filters: exact({ page: pageNumber }),
  keep(data) {
    const { items, has_more } = keepOnly(answer, data);
    return { items: items.map(({ id, title }) => ({ id, title })), has_more };
  },
  answerOf: ({ items }, echo) => ({ ...echo, items }),
};
