/*
 * Checks which names first onboarding takes: visible letters of different scripts pass, while a
 * name made only of blank or zero-width characters, or one hiding a joiner between a letter and
 * its accent, is refused.
 */
import { expect, it } from 'vitest';
import { openTestBackend } from '../../testing.ts';

it.each([
  ['Anna Neri', 200],
  ['李明', 200],
  ['\u200b\u200b', 400],
  ['\u3164\u2800', 400],
  ['A\u2060\u0301', 400],
])('answers the name %j, without a professional mode, with %i', async (name, status) => {
  const client = await (await openTestBackend()).clientFor('nuovo');
  const payload = {
    type: 'worker',
    name,
    city: '',
    alias: 'anna.neri',
    imageUrl: null,
    initialIntent: 'home',
  };
  expect(await client.rpc('create_initial_onboarding_profile', { payload })).toMatchObject({
    status,
  });
});
