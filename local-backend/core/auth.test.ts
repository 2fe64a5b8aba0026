import type { SupabaseClient } from '@supabase/supabase-js';
import { beforeEach, describe, expect, it } from 'vitest';
import { openTestBackend } from '../testing.ts';
import { day, hour, minute } from './clock.ts';

let backend: Awaited<ReturnType<typeof openTestBackend>>;
let client: SupabaseClient;
const password = 'quillorant-demo';
const email = 'nina@example.com';

beforeEach(async () => {
  backend = await openTestBackend();
  client = await backend.clientFor();
});

const lastCode = () => backend.outbox.letters()[0]!.code;
const otherCode = () => String((Number(lastCode()) + 1) % 1_000_000).padStart(6, '0');
const sessionIdOf = (token: string) =>
  JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString()).session_id;

describe('signing in', () => {
  it('takes the right password only', async () => {
    const wrong = await client.auth.signInWithPassword({
      email: 'sara@example.com',
      password: 'x',
    });
    expect(wrong.error).toMatchObject({ status: 400, code: 'invalid_credentials' });
    const right = await client.auth.signInWithPassword({ email: 'SARA@example.com', password });
    expect(right.error).toBeNull();
    expect((await client.auth.getUser()).data.user?.email).toBe('sara@example.com');
  });

  it('ends this session alone on a local sign-out', async () => {
    const other = await backend.clientFor('sara');
    await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    const token = (await client.auth.getSession()).data.session!.access_token;
    expect((await client.auth.signOut({ scope: 'local' })).error).toBeNull();
    expect(backend.auth.accountOf(token)).toBeNull();
    expect((await other.rpc('get_current_account', {})).status).toBe(200);
  });
});

describe('registering', () => {
  it('gives a session only for the code from the letter, once', async () => {
    const made = await client.auth.signUp({ email, password });
    expect([made.error, made.data.session]).toEqual([null, null]);
    const early = await client.auth.signInWithPassword({ email, password });
    expect(early.error?.code).toBe('email_not_confirmed');

    const wrong = await client.auth.verifyOtp({ email, token: otherCode(), type: 'signup' });
    expect(wrong.error).toMatchObject({ status: 403, code: 'otp_expired' });
    const code = { email, token: lastCode(), type: 'signup' } as const;
    expect((await client.auth.verifyOtp(code)).data.session).not.toBeNull();
    expect((await client.auth.verifyOtp(code)).error?.code).toBe('otp_expired');
  });

  it('answers a known address like a new one, without a letter or a change', async () => {
    const made = await client.auth.signUp({ email: 'sara@example.com', password: 'x'.repeat(12) });
    expect([made.error, made.data.session]).toEqual([null, null]);
    expect(backend.outbox.letters()).toEqual([]);
    const other = await client.auth.signUp({ email, password });
    expect(Object.keys(made.data.user!)).toEqual(Object.keys(other.data.user!));
    const again = await client.auth.signUp({ email, password });
    expect(again.data.user!.id).not.toBe(other.data.user!.id);
    const { error } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    expect(error).toBeNull();
  });

  it('lets in with the password of the code, and never with a stranger’s', async () => {
    const stranger = await backend.clientFor();
    const signIn = async (given: string) =>
      (await client.auth.signInWithPassword({ email, password: given })).error?.code;
    await client.auth.signUp({ email, password });
    const own = lastCode();
    await stranger.auth.signUp({ email, password: 'la chiave di un altro' });
    const strangers = lastCode();
    await client.auth.verifyOtp({ email, token: own, type: 'signup' });
    expect(await signIn('la chiave di un altro')).toBe('invalid_credentials');
    expect(await signIn(password)).toBeUndefined();
    const late = await client.auth.verifyOtp({ email, token: strangers, type: 'signup' });
    expect(late.error?.code).toBe('otp_expired');
  });

  it.each(['signup', 'recovery'] as const)(
    'gives no password to whoever confirms with a letter that a stranger caused (%s)',
    async (type) => {
      const stranger = await backend.clientFor();
      await client.auth.signUp({ email, password });
      await stranger.auth.signUp({ email, password: 'la chiave di un altro' });
      if (type === 'recovery') await stranger.auth.resetPasswordForEmail(email);
      const { data } = await client.auth.verifyOtp({ email, token: lastCode(), type });
      expect(data.session).not.toBeNull();
      for (const given of [password, 'la chiave di un altro']) {
        const { error } = await stranger.auth.signInWithPassword({ email, password: given });
        expect(error?.code).toBe('invalid_credentials');
      }
      expect((await client.auth.updateUser({ password })).error).toBeNull();
    },
  );

  it('takes no blanks for a password', async () => {
    const made = await client.auth.signUp({ email, password: ' '.repeat(12) });
    expect(made.error?.code).toBe('weak_password');
  });

  it('lets a code expire, and none be guessed, however many are asked for', async () => {
    await client.auth.signUp({ email, password });
    const first = lastCode();
    backend.clock.advance(2 * hour);
    const late = await client.auth.verifyOtp({ email, token: first, type: 'signup' });
    expect(late.error?.code).toBe('otp_expired');
    await client.auth.resend({ email, type: 'signup' });
    for (let i = 0; i < 10; i += 1) {
      if (i === 5) await client.auth.resend({ email, type: 'signup' });
      await client.auth.verifyOtp({ email, token: otherCode(), type: 'signup' });
    }
    const verify = () => client.auth.verifyOtp({ email, token: lastCode(), type: 'signup' });
    expect((await verify()).error?.status).toBe(429);
    backend.clock.advance(hour + minute);
    await client.auth.resend({ email, type: 'signup' });
    expect((await verify()).error).toBeNull();
  });
});

it('lets many devices of one person in at once', async () => {
  const signIn = () => client.auth.signInWithPassword({ email: 'sara@example.com', password });
  const replies = await Promise.all(Array.from({ length: 40 }, signIn));
  expect(replies.filter(({ error }) => error)).toEqual([]);
});

it.each(['sara@example.com', 'nessuno@example.com'])(
  'stops guesses at the password of %s, whether or not there is such an account',
  async (address) => {
    const guess = (given: string) =>
      client.auth.signInWithPassword({ email: address, password: given });
    const guesses = await Promise.all(Array.from({ length: 40 }, () => guess('sbagliata')));
    const answers = guesses.map(({ error }) => error?.status);
    expect(answers.filter((status) => status === 400)).toHaveLength(30);
    expect((await guess(password)).error?.status).toBe(429);
  },
);

it('recovers a password and ends the other sessions', async () => {
  const thief = await backend.clientFor('sara');
  const address = 'sara@example.com';
  await client.auth.resetPasswordForEmail(address);
  const login = { email: address, token: lastCode(), type: 'recovery' } as const;
  expect((await client.auth.verifyOtp(login)).error).toBeNull();
  expect((await client.auth.updateUser({ password })).error?.code).toBe('same_password');
  expect((await client.auth.updateUser({ password: 'breve' })).error?.code).toBe('weak_password');
  expect((await client.auth.updateUser({ password: 'una nuova chiave' })).error).toBeNull();
  expect((await client.rpc('get_current_account', {})).status).toBe(200);
  expect((await thief.rpc('get_current_account', {})).status).toBe(401);
});

describe('refreshing', () => {
  const refresh = (refresh_token: string) => client.auth.refreshSession({ refresh_token });

  it('keeps the session, and stands a lost reply and two tabs', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    const first = data.session!;
    const second = (await refresh(first.refresh_token)).data.session!;
    expect(sessionIdOf(second.access_token)).toBe(sessionIdOf(first.access_token));
    const again = (await refresh(first.refresh_token)).data.session!;
    expect(again.refresh_token).toBe(second.refresh_token);
    expect((await refresh(second.refresh_token)).error).toBeNull();
  });

  it('ends the session when an old token comes back, with an answer that is not tried again', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    const old = data.session!.refresh_token;
    const second = (await refresh(old)).data.session!;
    const third = (await refresh(second.refresh_token)).data.session!;
    expect((await refresh(old)).error?.status).toBe(400);
    expect((await refresh(third.refresh_token)).error?.code).toBe('refresh_token_not_found');
  });

  it('ends a session that no device has renewed for two months', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    backend.clock.advance(59 * day);
    const used = (await refresh(data.session!.refresh_token)).data.session!;
    backend.clock.advance(61 * day);
    expect((await refresh(used.refresh_token)).error?.code).toBe('refresh_token_not_found');
  });

  it('refuses an expired access token and a forged one', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    const token = data.session!.access_token;
    expect(backend.auth.accountOf(`${token.slice(0, -4)}AAAA`)).toBeNull();
    backend.clock.advance(hour + minute);
    expect(backend.auth.accountOf(token)).toBeNull();
  });
});

describe('the Google page', () => {
  const start = async (redirectTo = 'http://127.0.0.1/auth/supabase') => {
    const options = { redirectTo, skipBrowserRedirect: true };
    const { data } = await client.auth.signInWithOAuth({ provider: 'google', options });
    return data.url!;
  };
  const choose = (url: string, fields: Record<string, string>) =>
    backend.fetch(url, { method: 'POST', body: new URLSearchParams(fields) });

  it('says what it is, and its code opens a session for the page that asked', async () => {
    const url = await start('http://127.0.0.1/auth/supabase?sb_flow_id=f1');
    const page = await (await backend.fetch(url)).text();
    expect(page).toContain('dimostrazione');
    const back = new URL(
      (await choose(url, { email: 'sara@example.com' })).headers.get('location')!,
    );
    expect(back.searchParams.get('sb_flow_id')).toBe('f1');
    const code = back.searchParams.get('code')!;

    const stranger = await backend.clientFor();
    await stranger.auth.signInWithOAuth({
      provider: 'google',
      options: { skipBrowserRedirect: true },
    });
    expect((await stranger.auth.exchangeCodeForSession(code)).error?.code).toBe(
      'bad_code_verifier',
    );
    expect((await client.auth.exchangeCodeForSession(code)).error?.status).toBe(404);
  });

  it('signs in a new address, and comes back empty-handed when somebody changes their mind', async () => {
    const url = await start();
    const made = await choose(url, { email: 'ugo@example.com' });
    const code = new URL(made.headers.get('location')!).searchParams.get('code')!;
    const { data } = await client.auth.exchangeCodeForSession(code);
    expect(data.user?.email).toBe('ugo@example.com');
    const cancelled = await choose(url, { cancel: '1' });
    expect(cancelled.headers.get('location')).toContain('error=access_denied');
  });

  it('sends a code to no other site', async () => {
    const url = await start('https://elsewhere.example/');
    expect((await choose(url, { email: 'sara@example.com' })).status).toBe(400);
  });
});
