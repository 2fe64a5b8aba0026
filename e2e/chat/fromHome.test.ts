/*
 * Presses the button that leads from a post on Home to a chat with its author, inside a phone
 * shell, while chosen backend calls are held back. The tests find the post, put the hold in place,
 * press, and let the call go on to see which page is shown. The hold has to come before the press,
 * so that the call set off by the press is caught.
 */
import type { Page } from '@playwright/test';
import { field } from './conversationSteps.ts';
import {
  expect,
  holdCall,
  openPhoneShell,
  recordCalls,
  scrollTop,
  tabBar,
  test,
} from '../harness/index.ts';

/**
 * Opening a chat is split in two, so that the halves can be held apart: this call finds the
 * conversation, and the pattern below matches the calls that fill it.
 */
const opening = 'manage_chat_conversations';
const restOfChat = /\/rpc\/(?:manage_chat_messages|get_chat)/;

async function findFriend(page: Page) {
  const post = page.getByRole('article', { name: 'Post di Ferrero Legno' }).first();
  await post.scrollIntoViewIfNeeded();
  return { post, toChat: post.getByRole('button', { name: 'Messaggio all’autore' }) };
}

test('a chat that is slow to come does not hold the phone’s Home still', async ({ world }) => {
  const page = await world.visit({ as: 'sara', shell: openPhoneShell('android') });
  const { post, toChat } = await findFriend(page);
  const release = await holdCall(page, restOfChat);
  await toChat.click();
  await page.getByText('Apertura conversazione…').waitFor();
  await expect(post).toBeHidden();
  release();
  await field(page).waitFor();
});

test('after a chat was found late, Home does not stay for the rest of it', async ({ world }) => {
  const page = await world.visit({ as: 'sara', shell: openPhoneShell('ios'), clock: true });
  const { post, toChat } = await findFriend(page);
  const asked = recordCalls(page, opening);
  // The entries are awaited in order, so both holds stand before the click. `find` lets the
  // conversation be found, `release` lets its content come.
  const [find, release] = [await holdCall(page, opening), await holdCall(page, restOfChat)];
  await toChat.click();
  // Read after the click, because Playwright may scroll to reach the button, and this is the place
  // to come back to.
  const place = await scrollTop(page);
  await expect(post.getByText('Apertura…')).toBeVisible();
  // `force` skips Playwright's checks, so a second press is tried even on a button that no longer
  // takes one. The count of 'open' calls below shows that it asked for nothing more.
  await toChat.click({ force: true });
  await world.passTime(2000);
  find();
  // Home would say "Apertura Messaggi…" to a screen reader first.
  const waiting = page.getByText(/^Apertura (?:Messaggi|conversazione)…$/);
  // The text is read once and compared without a retry. A retrying `toHaveText` would wait until a
  // wrong first text had gone.
  expect(await waiting.textContent()).toBe('Apertura conversazione…');
  release();
  await field(page).waitFor();
  expect(asked.filter(({ action }) => action === 'open')).toHaveLength(1);
  await page.goBack();
  await expect(post).toBeInViewport();
  await expect.poll(() => scrollTop(page)).toBe(place);
});

test('who left Home while a chat was looked for is not taken to it', async ({ world }) => {
  const page = await world.visit({ as: 'sara', shell: openPhoneShell('android') });
  const { post, toChat } = await findFriend(page);
  const find = await holdCall(page, opening);
  await toChat.click();
  const sign = page.getByText('Apertura…');
  await sign.waitFor();
  await tabBar(page).getByRole('link', { name: 'Lavoro' }).click();
  await expect(post).toBeHidden();
  find();
  // Home, which waits behind this page, must not go on opening it for ever.
  await expect(sign).toHaveCount(0);
  await expect(page).toHaveURL(/\/Lavoro$/);
});
