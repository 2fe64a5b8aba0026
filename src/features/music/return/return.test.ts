import { describe, expect, it, vi } from 'vitest';
import { readSpotifyReturn, type SpotifyOAuthScope } from './return.records.ts';
import { createSpotifyReturnJournal } from './returnJournal.controller.ts';

const attempt = '0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11';
const nothing = { result: null, attempt_id: null };

describe('the address that the music service returns to', () => {
  it.each([
    [
      'good',
      `/auth/spotify?spotify_result=success&spotify_attempt=${attempt}`,
      '/auth/spotify',
      { result: 'success', attempt_id: attempt },
    ],
    [
      'one parameter too many',
      `/auth/spotify?spotify_result=success&spotify_attempt=${attempt}&x=1#code=7&y=2`,
      '/auth/spotify',
      nothing,
    ],
    [
      'on another page',
      `/Impostazioni?tab=musica&spotify_result=denied&spotify_attempt=${attempt}`,
      '/Impostazioni?tab=musica',
      { result: 'denied', attempt_id: attempt },
    ],
    [
      'attempt in upper case',
      `/auth/spotify?spotify_result=success&spotify_attempt=${attempt.toUpperCase()}`,
      '/auth/spotify',
      nothing,
    ],
    [
      'secrets beside it',
      '/Home?SPOTIFY_x=1&Code=2&state=3&q=a%20b#code=7&part=2',
      '/Home?q=a+b#part=2',
      nothing,
    ],
    ['said twice', `/Home?spotify_result=success&spotify_result=denied`, '/Home', nothing],
  ])('%s', (_name, address, left, read) => {
    history.replaceState({ kept: 1 }, '', address);
    expect(readSpotifyReturn(location, history)).toEqual({ callback: true, ...read });
    expect(location.href.slice(location.origin.length)).toBe(left);
    expect(history.state).toEqual({ kept: 1 });
  });

  it('leaves every other page alone', () => {
    history.replaceState(null, '', '/Home?code=7');
    expect(readSpotifyReturn(location, history)).toBeNull();
    expect(location.search).toBe('?code=7');
  });
});

describe('the journal of an authorisation under way', () => {
  const version = 'a'.repeat(64);
  const start = Date.parse('2026-05-04T10:00:00Z');
  const scope: SpotifyOAuthScope = {
    provider: 'supabase',
    service_contract: 'supabase-spotify-oauth-v1',
    account_id: 'account',
    context_type: 'worker',
    context_id: 'me',
  };
  const base = {
    ok: true,
    function_version: 'supabase-spotify-oauth-v1',
    can_manage_connection: true,
    context_type: 'worker',
    context_id: 'me',
    session_version: version,
    ownership_version: version,
  };
  const expires = '2026-05-04T10:09:00Z';
  const pending = { id: attempt, status: 'pending', return_mode: 'web', expires_at: expires };
  const begun = (connection: object = {}, expires_at = expires) => ({
    ...base,
    connection: {
      revision: 4,
      connection_version: version,
      pending_attempt: { ...pending, expires_at },
      ...connection,
    },
    oauth: { attempt_id: attempt, return_mode: 'web', expires_at },
  });
  const status = (connection: object = {}) => ({
    ...base,
    connection: {
      revision: 5,
      connection_version: version,
      status: 'connected',
      pending_attempt: null,
      ...connection,
    },
  });
  const returned = (result: string) => ({ callback: true, result, attempt_id: attempt });
  const open = (connection?: object) => {
    const journal = createSpotifyReturnJournal(sessionStorage, { now: () => start });
    expect(journal.store(begun(connection), scope)).toMatchObject({ attempt_id: attempt });
    return journal;
  };

  it.each([
    ['completed', returned('success'), status(), scope, true, false],
    [
      'still exchanging',
      returned('success'),
      status({ revision: 4, pending_attempt: pending }),
      scope,
      false,
      true,
    ],
    [
      'success, yet not connected',
      returned('success'),
      status({ status: 'disconnected' }),
      scope,
      false,
      false,
    ],
    [
      'denied and disconnected',
      returned('denied'),
      status({ status: 'disconnected' }),
      scope,
      true,
      false,
    ],
    ['overtaken by another attempt', returned('superseded'), status(), scope, false, false],
    [
      'another account',
      returned('success'),
      status(),
      { ...scope, account_id: 'other' },
      false,
      false,
    ],
    ['two steps later', returned('success'), status({ revision: 6 }), scope, false, false],
  ])('%s', (_name, back, receipt, of, matches, kept) => {
    const journal = open();
    expect(journal.match(back, receipt, of)).toBe(matches);
    expect(journal.read() !== null).toBe(kept);
  });

  it('refuses an attempt that lasts longer than ten minutes, and forgets an expired one', () => {
    const now = vi.fn(() => start);
    const journal = createSpotifyReturnJournal(sessionStorage, { now });
    expect(journal.store(begun({}, '2026-05-04T10:11:00Z'), scope)).toBeNull();
    expect(journal.store(begun(), scope)).not.toBeNull();
    now.mockReturnValue(start + 540_000);
    expect(journal.read()).toBeNull();
    expect(sessionStorage).toHaveLength(0);
  });

  it('knows the attempt on a device whose clock was put right since it was compared', () => {
    vi.useFakeTimers({ now: start });
    for (const wrong of [-3_600_000, 3_600_000]) {
      const journal = createSpotifyReturnJournal(sessionStorage, { now: () => start + wrong });
      expect(journal.store(begun(), scope)).not.toBeNull();
    }
    vi.useRealTimers();
  });

  it('recognises a completed authorisation inside the shell by its newer date', () => {
    const before = '2026-05-01T08:00:00Z';
    const journal = open({ authorized_at: before });
    const done = (authorized_at: string | null) => status({ authorized_at });
    expect(journal.matchCompletedNative(done(before), scope)).toBe(false);
    expect(journal.matchCompletedNative(done('2026-05-04T10:01:00Z'), scope)).toBe(true);
    expect(open().matchCompletedNative(done('2026-05-04T10:01:00Z'), scope)).toBe(false);
  });

  it('behaves as empty when storage fails', () => {
    const failing = {
      getItem: () => '{',
      setItem() {},
      removeItem: () => {
        throw new Error('full');
      },
    };
    for (const storage of [null, failing]) {
      const journal = createSpotifyReturnJournal(storage, { now: () => start });
      expect(journal.store(begun(), scope)).toBeNull();
      expect(journal.read()).toBeNull();
    }
  });
});
