/*
 * Drives sign-in, registration, recovery, refreshing and the Google page through a Supabase
 * client, as the app would. Each test starts with a new backend and a client without a session, so
 * letters, counted tries and the clock do not carry over. Codes come from the outbox, and time
 * passes only by `backend.clock`. A few tests reach into `backend.auth` or `backend.db`, where
 * going through the client would take too long or would show less.
 */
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

/**
 * The newest letter comes first, so this must be read right after the request that sent it, before
 * another letter takes its place.
 */
const lastCode = () => backend.outbox.letters()[0]!.code;
/**
 * A code that is surely wrong but well formed. `0000000041` becomes `0000000042`, and `9999999999`
 * wraps round to ten zeros instead of growing an eleventh digit.
 */
const otherCode = () => String((Number(lastCode()) + 1) % 10 ** 10).padStart(10, '0');
/**
 * Reads the middle part of the token without checking its signature, which is enough to compare
 * two sessions.
 */
const sessionIdOf = (token: string) =>
  JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString()).session_id;

describe('signing in', () => {
  it('takes the right password only', async () => {
    const wrong = await client.auth.signInWithPassword({
      email: 'sara@example.com',
      password: 'x',
    });
    expect(wrong.error).toMatchObject({ status: 400, code: 'invalid_credentials' });
    // Capitals in the address make no difference, and the account answers with its own spelling.
    const right = await client.auth.signInWithPassword({ email: 'SARA@example.com', password });
    expect(right.error).toBeNull();
    expect((await client.auth.getUser()).data.user?.email).toBe('sara@example.com');
  });

  it('ends this session alone on a local sign-out', async () => {
    const other = await backend.clientFor('sara');
    await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    // Taken before the sign-out, after which the client no longer has it.
    const token = (await client.auth.getSession()).data.session!.access_token;
    expect((await client.auth.signOut({ scope: 'local' })).error).toBeNull();
    // The token has not expired, so it is refused because its session has ended.
    expect(backend.auth.accountOf(token)).toBeNull();
    expect((await other.rpc('get_current_account', {})).status).toBe(200);
  });
});

describe('registering', () => {
  it('gives a session only for the code from the letter, once', async () => {
    const made = await client.auth.signUp({ email, password });
    expect([made.error, made.data.session]).toEqual([null, null]);
    const early = await client.auth.signInWithPassword({ email, password });
    // The password is right, and the answer still differs from that to a wrong one, because the
    // address is not confirmed yet.
    expect(early.error?.code).toBe('email_not_confirmed');

    const wrong = await client.auth.verifyOtp({ email, token: otherCode(), type: 'signup' });
    expect(wrong.error).toMatchObject({ status: 403, code: 'otp_expired' });
    const code = { email, token: lastCode(), type: 'signup' } as const;
    expect((await client.auth.verifyOtp(code)).data.session).not.toBeNull();
    // A spent code gets the same answer as the wrong one above.
    expect((await client.auth.verifyOtp(code)).error?.code).toBe('otp_expired');
  });

  it('answers a known address like a new one, without a letter or a change', async () => {
    // Twelve characters, so that the password cannot be refused as weak and the answer depends on
    // the address alone.
    const made = await client.auth.signUp({ email: 'sara@example.com', password: 'x'.repeat(12) });
    expect([made.error, made.data.session]).toEqual([null, null]);
    // Has to be checked before the next sign-up, which does send a letter.
    expect(backend.outbox.letters()).toEqual([]);
    const other = await client.auth.signUp({ email, password });
    // Compares the names in their order too, since an extra or a moved member would give the known
    // address away.
    expect(Object.keys(made.data.user!)).toEqual(Object.keys(other.data.user!));
    // An address that is still unconfirmed gets a new id each time as well, so a changing id does
    // not show that an address was known.
    const again = await client.auth.signUp({ email, password });
    expect(again.data.user!.id).not.toBe(other.data.user!.id);
    // The old password still works, so the one from the sign-up has not replaced it.
    const { error } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    expect(error).toBeNull();
  });

  describe('of one address twice', () => {
    const strangers = 'la chiave di un altro';
    const signIn = async (given: string) =>
      (await client.auth.signInWithPassword({ email, password: given })).error?.code;

    it('ends the first code, and the second one confirms its own password', async () => {
      await client.auth.signUp({ email, password: strangers });
      const older = lastCode();
      await client.auth.signUp({ email, password });
      // The second sign-up has replaced the first code, though no time has passed.
      const late = await client.auth.verifyOtp({ email, token: older, type: 'signup' });
      expect(late.error?.code).toBe('otp_expired');
      await client.auth.verifyOtp({ email, token: lastCode(), type: 'signup' });
      expect(await signIn(strangers)).toBe('invalid_credentials');
      expect(await signIn(password)).toBeUndefined();
    });

    it.each(['email', 'recovery'] as const)(
      'lets no password count for whoever will choose one, though the letter was a stranger’s (%s)',
      async (type) => {
        // Two passwords are now waiting for one address, and the letter cannot say which of them
        // its reader chose. These two kinds of code therefore open a session and confirm neither;
        // only `updateUser` sets one that counts.
        await client.auth.signUp({ email, password });
        await client.auth.signUp({ email, password: strangers });
        // For `recovery` the newest letter is this one, for `email` it is still that of the second
        // sign-up.
        if (type === 'recovery') await client.auth.resetPasswordForEmail(email);
        const { data } = await client.auth.verifyOtp({ email, token: lastCode(), type });
        expect(data.session).not.toBeNull();
        expect([await signIn(strangers), await signIn(password)]).toEqual([
          'invalid_credentials',
          'invalid_credentials',
        ]);
        expect((await client.auth.updateUser({ password })).error).toBeNull();
        expect(await signIn(password)).toBeUndefined();
      },
    );
  });

  it('sends another code to whoever never heard that theirs was right', async () => {
    await client.auth.signUp({ email, password });
    // The address is confirmed from here on, but the page is taken to have missed the reply. The
    // new client has no session, and a resent sign-up code must still let it in.
    await client.auth.verifyOtp({ email, token: lastCode(), type: 'email' });
    const page = await backend.clientFor();
    await page.auth.resend({ email, type: 'signup' });
    const { data } = await page.auth.verifyOtp({ email, token: lastCode(), type: 'email' });
    expect(data.session).not.toBeNull();
  });

  it('takes no blanks for a password', async () => {
    // Long enough by its length, so the refusal is for the blanks.
    const made = await client.auth.signUp({ email, password: ' '.repeat(12) });
    expect(made.error?.code).toBe('weak_password');
  });

  it('lets a code expire', async () => {
    await client.auth.signUp({ email, password });
    backend.clock.advance(hour + minute);
    const late = await client.auth.verifyOtp({ email, token: lastCode(), type: 'signup' });
    expect(late.error?.code).toBe('otp_expired');
  });
});

it('lets many devices of one person in at once', async () => {
  // Forty right passwords pass, more than the thirty wrong ones after which guessing stops below.
  const signIn = () => client.auth.signInWithPassword({ email: 'sara@example.com', password });
  const replies = await Promise.all(Array.from({ length: 40 }, signIn));
  expect(replies.filter(({ error }) => error)).toEqual([]);
});

it.each(['sara@example.com', 'nessuno@example.com'])(
  'stops guesses at the password of %s, whether or not there is such an account',
  async (address) => {
    const guess = (given: string) =>
      client.auth.signInWithPassword({ email: address, password: given });
    // Sent all at once, so the count must hold for parallel tries too: thirty are answered as
    // wrong, the other ten are not.
    const guesses = await Promise.all(Array.from({ length: 40 }, () => guess('sbagliata')));
    const answers = guesses.map(({ error }) => error?.status);
    expect(answers.filter((status) => status === 400)).toHaveLength(30);
    // Once the limit is reached even the right password gets 429, so a guesser cannot tell that
    // they have hit it.
    expect((await guess(password)).error?.status).toBe(429);
  },
);

it('lets the owner in with the code of their letter, whatever strangers have tried, and stops guesses', async () => {
  const address = 'sara@example.com';
  const tryCodes = (times: number) => {
    for (let i = 0; i < times; i += 1) {
      // Called directly and not through the client, which keeps fifty tries quick.
      expect(() => backend.auth.verify(address, '0'.repeat(10), 'recovery')).toThrow('expired');
    }
  };
  const signIn = (given: string) =>
    client.auth.signInWithPassword({ email: address, password: given });
  await client.auth.resetPasswordForEmail(address);
  // The older of two letters. Unlike a second sign-up, a second request for recovery leaves the
  // first code valid.
  const own = lastCode();
  await client.auth.resetPasswordForEmail(address);
  tryCodes(50);
  // `pretend` changes only rows that exist, so at least one wrong password has to be counted
  // before it.
  await signIn('sbagliata');
  // Hundreds of real tries take longer on a busy machine than a test may.
  const pretend = (tries: number) => backend.db.run('UPDATE auth_tries SET count = ?', tries);
  // Thirty is the limit for passwords. The code of the letter must work although password sign-in
  // is now closed.
  pretend(30);
  expect((await signIn(password)).error?.status).toBe(429);
  const login = { email: address, token: own, type: 'recovery' } as const;
  expect((await client.auth.verifyOtp(login)).error).toBeNull();
  await client.auth.updateUser({ password: 'una nuova chiave' });
  // The count stood at thirty a moment ago, so signing in again shows that it no longer holds the
  // owner back.
  expect((await signIn('una nuova chiave')).error).toBeNull();

  // Makes sure that there is a row for wrong codes which `pretend` can raise.
  tryCodes(1);
  // With 9999 counted, one more wrong code is still answered as expired; the one after it, with
  // 10000 counted, meets the limit.
  pretend(9999);
  tryCodes(1);
  expect(() => backend.auth.verify(address, '0'.repeat(10), 'recovery')).toThrow('rate limit');
});

it('sends the owner a letter for a new password, whatever strangers have asked for in their name', async () => {
  const address = 'sara@example.com';
  // Twenty-four requests that anybody could make for this address. They must not use up the ten
  // letters for a new password that are counted below.
  for (let turn = 0; turn < 12; turn += 1) {
    await client.auth.signUp({ email: address, password });
    await client.auth.resend({ email: address, type: 'signup' });
  }
  const ask = () => client.auth.resetPasswordForEmail(address);
  for (let turn = 0; turn < 10; turn += 1) expect((await ask()).error).toBeNull();
  expect((await ask()).error?.status).toBe(429);
  // Whoever closes the page before they have chosen a password needs another letter.
  await client.auth.verifyOtp({ email: address, token: lastCode(), type: 'recovery' });
  // The right code has made room again: the same request got 429 just before.
  expect((await ask()).error).toBeNull();
});

it('recovers a password and ends the other sessions', async () => {
  // A second session of the same account, open before the password changes.
  const thief = await backend.clientFor('sara');
  const address = 'sara@example.com';
  await client.auth.resetPasswordForEmail(address);
  const login = { email: address, token: lastCode(), type: 'recovery' } as const;
  expect((await client.auth.verifyOtp(login)).error).toBeNull();
  // Neither this refusal nor the next uses up the session, so a third try can still set the
  // password.
  expect((await client.auth.updateUser({ password })).error?.code).toBe('same_password');
  expect((await client.auth.updateUser({ password: 'breve' })).error?.code).toBe('weak_password');
  expect((await client.auth.updateUser({ password: 'una nuova chiave' })).error).toBeNull();
  // The session that chose the password lives on, while the other is refused at once, without
  // waiting for its token to expire.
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
    // The first token is used again, as when its reply was lost or another tab was quicker. It
    // yields the same successor, not a second branch of tokens.
    const again = (await refresh(first.refresh_token)).data.session!;
    expect(again.refresh_token).toBe(second.refresh_token);
    expect((await refresh(second.refresh_token)).error).toBeNull();
  });

  it('ends the session when an old token comes back, with an answer that is not tried again', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    const old = data.session!.refresh_token;
    const second = (await refresh(old)).data.session!;
    const third = (await refresh(second.refresh_token)).data.session!;
    // By now `second` has been used as well, so the first token is two steps behind and no longer
    // passes for a lost reply. The whole session ends, and even the newest token fails.
    expect((await refresh(old)).error?.status).toBe(400);
    expect((await refresh(third.refresh_token)).error?.code).toBe('refresh_token_not_found');
  });

  it('ends a session that no device has renewed for two months', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    // Each refresh starts the period anew: 59 days pass, the refresh succeeds, and only 61 further
    // days without one end the session.
    backend.clock.advance(59 * day);
    const used = (await refresh(data.session!.refresh_token)).data.session!;
    backend.clock.advance(61 * day);
    expect((await refresh(used.refresh_token)).error?.code).toBe('refresh_token_not_found');
  });

  it('refuses an expired access token and a forged one', async () => {
    const { data } = await client.auth.signInWithPassword({ email: 'sara@example.com', password });
    const token = data.session!.access_token;
    // Only the end of the signature changes; what the token claims stays as it was.
    const forged = `${token.slice(0, -4)}AAAA`;
    const refusalOf = async (bearer: string) => {
      const call = client.rpc('get_current_account', {});
      return (await call.setHeader('Authorization', `Bearer ${bearer}`)).error?.message;
    };
    // Checked before the clock moves, so the signature is the reason and not the age.
    expect(backend.auth.accountOf(forged)).toBeNull();
    backend.clock.advance(hour + minute);
    expect(backend.auth.accountOf(token)).toBeNull();
    // Both tokens are equally old by now, yet only the genuine one is called expired; a forged one
    // is not told so.
    expect([await refusalOf(token), await refusalOf(forged)]).toEqual([
      'JWT expired',
      'session_expired',
    ]);
  });
});

describe('the Google page', () => {
  const start = async (redirectTo = 'http://127.0.0.1/auth/supabase') => {
    // Without a browser to send away, the client has to hand back the address of the page instead.
    const options = { redirectTo, skipBrowserRedirect: true };
    const { data } = await client.auth.signInWithOAuth({ provider: 'google', options });
    return data.url!;
  };
  // Posts the fields to the page's own address, as its form would; the answer is a redirect whose
  // `location` the tests read.
  const choose = (url: string, fields: Record<string, string>) =>
    backend.fetch(url, { method: 'POST', body: new URLSearchParams(fields) });

  it('says what it is, and its code opens a session for the page that asked', async () => {
    const url = await start('http://127.0.0.1/auth/supabase?sb_flow_id=f1');
    const page = await (await backend.fetch(url)).text();
    expect(page).toContain('dimostrazione');
    const back = new URL(
      (await choose(url, { email: 'sara@example.com' })).headers.get('location')!,
    );
    // A query that the return address already had must survive when the code is added.
    expect(back.searchParams.get('sb_flow_id')).toBe('f1');
    const code = back.searchParams.get('code')!;

    const stranger = await backend.clientFor();
    // Starts a sign-in of its own, so this client does hold a verifier, only one that does not
    // belong to the code.
    await stranger.auth.signInWithOAuth({
      provider: 'google',
      options: { skipBrowserRedirect: true },
    });
    expect((await stranger.auth.exchangeCodeForSession(code)).error?.code).toBe(
      'bad_code_verifier',
    );
    // The stranger's failed try has used the code up, so even the client that it was meant for
    // gets nothing.
    expect((await client.auth.exchangeCodeForSession(code)).error?.status).toBe(404);
  });

  it('signs in a new address, and comes back empty-handed when somebody changes their mind', async () => {
    const url = await start();
    const made = await choose(url, { email: 'ugo@example.com' });
    const code = new URL(made.headers.get('location')!).searchParams.get('code')!;
    // Here the client that started the sign-in exchanges the code, so its verifier fits.
    const { data } = await client.auth.exchangeCodeForSession(code);
    expect(data.user?.email).toBe('ugo@example.com');
    const cancelled = await choose(url, { cancel: '1' });
    expect(cancelled.headers.get('location')).toContain('error=access_denied');
  });

  it('sends a code to no other site', async () => {
    const url = await start('https://elsewhere.example/');
    // The client builds the address without asking the backend, so the foreign return address is
    // refused only when somebody makes a choice on the page.
    expect((await choose(url, { email: 'sara@example.com' })).status).toBe(400);
  });
});
