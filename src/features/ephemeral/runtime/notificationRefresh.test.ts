/*
 * Runs the notification refresh controller against a fake channel whose join promise and page
 * visibility each test switches by hand. `told()` flattens the arguments of `invalidate`: true is
 * a re-read in the foreground, false a change only noted.
 */
import { expect, it, vi } from 'vitest';
import { createNotificationRefreshSubscription } from './notificationRefresh.controller.ts';

function follow() {
  const page = { isSeen: true, ready: Promise.resolve() };
  const invalidate = vi.fn();
  const subscribe = vi.fn<Parameters<typeof createNotificationRefreshSubscription>[0]['subscribe']>(
    () => Object.assign(() => {}, { ready: page.ready }),
  );
  const isForeground = () => page.isSeen;
  const hints = createNotificationRefreshSubscription({ subscribe, invalidate, isForeground });
  const hint = (reason?: string) => subscribe.mock.lastCall![0]({ reason });
  return { page, hints, hint, subscribe, told: () => invalidate.mock.calls.flat() };
}

it('owes one re-read for a hint that came in the background', async () => {
  const { page, hints, hint, told } = follow();
  hints.recover();
  await page.ready;
  hint('foreground');
  page.isSeen = false;
  hint();
  page.isSeen = true;
  expect([hints.recover(), hints.recover()]).toEqual([true, false]);
  hints.dispose();
  hint();
  // The 'foreground' hint adds nothing, the hidden one gives false, the first recover gives true,
  // and after dispose a hint finds no current subscription.
  expect(told()).toEqual([false, true]);
});

it('joins again after a failed join, and then reads what it missed', async () => {
  const { page, hints, subscribe, told } = follow();
  page.ready = Promise.reject(new Error('no socket'));
  hints.recover();
  // The controller attached its own handler to this promise first, so it has already run here.
  await page.ready.catch(() => {});
  expect(told()).toEqual([true]);
  page.ready = Promise.resolve();
  hints.recover();
  await page.ready;
  expect(subscribe).toHaveBeenCalledTimes(2);
  expect(told()).toEqual([true, true]);
});
