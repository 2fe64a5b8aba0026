/*
 * Checks that a keyboard hides neither the faulty title nor the `Continua` button. Both tests
 * leave the title empty, put the focus in another field, bring up the keyboard in their own way
 * and then share one check, which gets the keyboard's upper edge as a distance from the top of the
 * page.
 */
import type { Page } from '@playwright/test';
import { expect, openPhoneShell, press, test } from '../harness/index.ts';
import { describeJob, field } from './steps.ts';

const keyboardHeight = 330;

async function expectFaultAboveKeyboard(page: Page, keyboardTop: number): Promise<void> {
  const button = page.getByRole('button', { name: 'Continua', exact: true });
  // `expect.poll` calls this without an argument and so measures the button; the title is passed
  // by hand.
  const bottomOf = async (box = button) =>
    box.evaluate((element) => element.getBoundingClientRect().bottom);
  await expect.poll(bottomOf).toBeLessThan(keyboardTop);
  await press(page, 'Continua');
  const title = field(page, 'title');
  await expect(title).toBeFocused();
  await expect(title).toBeInViewport({ ratio: 1 });
  // Measured from lower edge to lower edge: a title ending at 400 and a button at 450 pass with
  // 50, while a button at 440 would lie too close.
  await expect.poll(async () => (await bottomOf()) - (await bottomOf(title))).toBeGreaterThan(44);
  await expect.poll(bottomOf).toBeLessThan(keyboardTop);
}

async function typeFarFromFault(page: Page): Promise<void> {
  await describeJob(page, '');
  // The focus starts away from the title, so finding it there later proves that `Continua` moved
  // it.
  await field(page, 'workers_needed').focus();
}

test('the first faulty field and the button stay above a keyboard that shrinks the window', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/NuovaRichiesta' });
  await typeFarFromFault(page);
  const { width, height } = page.viewportSize()!;
  await page.setViewportSize({ width, height: height - keyboardHeight });
  await expectFaultAboveKeyboard(page, height - keyboardHeight);
});

test('and above the iPhone’s, which lies over the page', async ({ world }) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'sara', path: '/NuovaRichiesta', shell });
  await typeFarFromFault(page);
  // Here the viewport keeps its size and only these events tell of the keyboard. The limit is
  // therefore worked out below: a window 800 px high leaves 470.
  await shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight });
  await shell.emit('Keyboard', 'keyboardDidShow', { keyboardHeight });
  await expectFaultAboveKeyboard(page, page.viewportSize()!.height - keyboardHeight);
});
