/*
 * Covers both generations of settings addresses, the older tab and the newer group. Unknown or
 * repeated groups lead to notifications, and a section that its group does not offer is dropped
 * without losing the group.
 */
import { expect, it } from 'vitest';
import { parseSettingsLocation } from './settingsLocation.ts';

it.each([
  ['', 'notifications', null],
  ['?section=spotify', 'connections', 'spotify'],
  ['?tab=privacy', 'profile', null],
  ['?tab=privacy&section=radar', 'profile', 'radar'],
  ['?tab=account&section=radar', 'account', null],
  ['?group=data&section=erasure', 'data', 'erasure'],
  ['?group=data&section=radar', 'data', null],
  ['?group=constructor', 'notifications', null],
  ['?group=data&group=company', 'notifications', null],
])('the settings address %s opens %s, %s', (search, group, section) => {
  expect(parseSettingsLocation(search)).toEqual({ group, section });
});
