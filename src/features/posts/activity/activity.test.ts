import { expect, it } from 'vitest';
import type { ActivityItem } from '../adapter/post.records.ts';
import { idOf, sampleActivity } from '../adapter/replies.fixtures.ts';
import { activityAvatarUrl, activityText, readActivityItems } from './activity.records.ts';

const like: ActivityItem = { ...sampleActivity, id: `like:${idOf(21)}`, kind: 'like', text: null };
const repost: ActivityItem = { ...like, id: `repost:${idOf(22)}`, kind: 'repost' };

it('says what people did', () => {
  expect([sampleActivity, like, repost, null].map(activityText)).toEqual([
    'Edilnord ha commentato: Ottimo!',
    'Edilnord ha messo Mi piace',
    'Edilnord ha ripubblicato il post',
    '',
  ]);
});

it('shows nothing of a preview in which one item is wrong', () => {
  const read = (...items: unknown[]) => readActivityItems({ activity: { version: 1, items } });
  expect(read(like, repost)).toEqual([like, repost]);
  const wrong = [
    { ...like, kind: 'comment' },
    { ...like, text: '' },
    { ...sampleActivity, text: ' con uno spazio' },
    { ...sampleActivity, text: 'al\u202econtrario' },
    { ...like, actor: { ...like.actor, name: 'x'.repeat(161) } },
    repost,
  ];
  for (const item of wrong) expect(read(repost, item)).toEqual([]);
  expect(
    read(...Array.from({ length: 7 }, (_, n) => ({ ...like, id: `like:${idOf(n)}` }))),
  ).toEqual([]);
  expect(readActivityItems({})).toEqual([]);
});

it('loads no picture from an address that could name an account', () => {
  const from = (avatar: string) => activityAvatarUrl({ actor: { ...like.actor, avatar } });
  expect(from('https://files.example/a b')).toBe('https://files.example/a%20b');
  for (const address of [
    'https://me:secret@files.example/a',
    '/a.png',
    'data:,x',
    'javascript:1',
  ]) {
    expect(from(address)).toBeNull();
  }
});
