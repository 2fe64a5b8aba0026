import { expect, it } from 'vitest';
import {
  groupStoriesByAuthor,
  orderStoryGroupsForViewer,
  type StoryRecord,
} from './storyGroups.records.ts';

const by = (author: string, hour: number, more: StoryRecord = {}): StoryRecord => ({
  id: `${author}${hour}`,
  author_context_type: 'worker',
  author_context_id: author,
  published_at: `2026-03-05T${String(hour).padStart(2, '0')}:00:00Z`,
  ...more,
});
const seen = { viewer_context_keys: ['worker:giulia'] };
const keysOf = (groups: { key: string }[]) => groups.map(({ key }) => key.split(':')[1]).join('');

it('puts one’s own stories first, then new ones, then the latest', () => {
  const groups = groupStoriesByAuthor(
    [
      by('A', 9, seen),
      by('B', 8),
      by('giulia', 1, seen),
      by('C', 10, seen),
      by('B', 2, { creator_name: 'Vecchio nome' }),
      by('D', 8),
    ],
    'worker',
    'giulia',
  );
  expect(keysOf(groups)).toBe('giuliaBDCA');
  expect(groups[1]).toMatchObject({ creatorName: 'Profilo', hasUnseen: true });
  expect(groups[1]!.stories.map(({ id }) => id)).toEqual(['B2', 'B8']);
});

it('plays the touched author, and then what is new, or everything when nothing is', () => {
  const groups = ['A', 'B', 'C', 'D'].flatMap((author) =>
    groupStoriesByAuthor(
      [by(author, 1, seen), by(author, 2, 'BD'.includes(author) ? {} : seen)],
      'worker',
      'giulia',
    ),
  );
  const play = (all: typeof groups, start: number) =>
    orderStoryGroupsForViewer(all, start, 'worker', 'giulia');
  expect(keysOf(play(groups, 2))).toBe('CDB');
  expect(play(groups, 2)[0]!.stories).toHaveLength(2);
  expect(keysOf(play(groups, 3))).toBe('DB');
  expect(play(groups, 3)[0]!.stories).toHaveLength(1);
  const old = groups.map((group) => ({ ...group, hasUnseen: false }));
  expect(keysOf(play(old, 2))).toBe('CDAB');
});
