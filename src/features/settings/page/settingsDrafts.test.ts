/*
 * Checks the limit, the copying and the disposal of the draft store in one run.
 */
import { expect, it } from 'vitest';
import { createSettingsDrafts } from './settingsDrafts.controller.ts';

it('keeps copies of the four newest keys, and nothing once disposed of', () => {
  const drafts = createSettingsDrafts();
  const value = { isOn: true };
  // Writing `a` again does not move it in the map, so the fifth key, `e`, pushes out `a` and
  // leaves `b`.
  for (const key of ['a', 'b', 'c', 'd', 'a', 'e']) drafts.write(key, value);
  // Changing the object after the writes shows that the store kept its own copy.
  value.isOn = false;
  expect([drafts.read('a'), drafts.read('b')]).toEqual([null, { isOn: true }]);
  drafts.dispose();
  expect([drafts.write('b', value), drafts.read('b')]).toEqual([false, null]);
});
