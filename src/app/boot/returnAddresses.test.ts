import { expect, it, vi } from 'vitest';
import {
  readCalendarReturn,
  readWebOAuthCallback,
  stripPreviewParameter,
} from './returnAddresses.ts';

const at = (address: string) => new URL(address);
const history = () => ({ replaceState: vi.fn() });

it.each([
  ['https://quillorant.test/auth/supabase?code=1&sb_flow_id=2', 'https://quillorant.test', true],
  ['http://localhost:8080/auth/supabase?code=1', 'http://localhost:8080', true],
  ['https://quillorant.test/auth/supabase/?code=1', 'https://quillorant.test', false],
  ['https://quillorant.test/Home', 'https://quillorant.test', false],
  ['http://quillorant.test/auth/supabase?code=1', null, false],
  ['https://me:secret@quillorant.test/auth/supabase?code=1', null, false],
  ['capacitor://localhost/auth/supabase', null, false],
])('backend sign-in back at %s', (address, origin, returned) => {
  const past = history();
  expect(readWebOAuthCallback(at(address), past)).toEqual(
    origin && { callbackUrl: `${origin}/auth/supabase`, callback: returned ? address : null },
  );
  expect(past.replaceState).toHaveBeenCalledTimes(returned ? 1 : 0);
  if (returned) expect(past.replaceState).toHaveBeenCalledWith(null, '', '/dev-access');
});

it('moves only the calendar’s own return to the availability page', () => {
  const past = history();
  expect(readCalendarReturn(at('https://quillorant.test/Home?result=success'), past)).toBeNull();
  expect(past.replaceState).not.toHaveBeenCalled();
  const address = 'https://quillorant.test/auth/google-calendar?result=success&attempt_id=1';
  expect(readCalendarReturn(at(address), past)).toEqual({ callback: true });
  expect(past.replaceState).toHaveBeenCalledWith(null, '', '/DisponibilitaLavoratore');
});

it('takes every preview marker out of an address and nothing else', () => {
  const strip = (rest: string) => stripPreviewParameter(`https://quillorant.test${rest}`);
  expect(strip('/Home?__mobile_preview=1&a=2&__mobile_preview=3#x')).toBe('/Home?a=2#x');
  expect(strip('/Home?a=2')).toBeNull();
});
