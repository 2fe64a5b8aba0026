/*
 * Runs `notify` inside commands of a test backend and checks two outcomes: who gets a hint, and
 * which rows reach the table once a preference is switched off.
 */
import { expect, it } from 'vitest';
import type { NoticeType } from '#core/routing/notificationLinks.ts';
import { openTestBackend } from '../testing.ts';
import { notify } from './notifications.ts';

it('tells the others, as far as their settings allow', async () => {
  const { clientFor, command, db, hints } = await openTestBackend();
  // Emptied first, so that the list compared at the end holds nothing but this test's notices.
  db.run('DELETE FROM notification');
  const idOf = (name: string) =>
    db.get<{ id: string }>('SELECT id FROM worker WHERE full_name = ?', name)!.id;
  const [sara, marco] = [idOf('Sara Conti'), idOf('Marco Bellandi')];
  const tell = (to: string, type: NoticeType) =>
    command((tools) =>
      notify(tools, {
        to: { type: 'worker', id: to },
        by: { type: 'worker', id: marco },
        type,
        title: 'Titolo',
        message: 'Testo',
      }),
    );

  tell(sara, 'new_message');
  tell(marco, 'new_message');
  // Marco is also the sender, so the second call returns before it inserts or hints.
  expect(hints.map(({ key }) => key)).toEqual([sara]);

  const client = await clientFor('sara');
  const change = { notification_preferences: { messages: false } };
  const { data } = await client.rpc('update_current_account', { payload: change });
  expect(data).toMatchObject(change);
  // Stopped by the `messages` switch, while `post_comment` has no entry in `preferenceOf` and
  // passes.
  tell(sara, 'new_message');
  tell(sara, 'post_comment');
  expect(db.all('SELECT type FROM notification').map(({ type }) => type)).toEqual([
    'new_message',
    'post_comment',
  ]);
});
