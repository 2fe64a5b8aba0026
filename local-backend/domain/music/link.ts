/*
 * Derives the state of an account's music link from stored rows and the current time, and computes
 * the version digests that go with it. Nothing is written when a link or an attempt runs out:
 * `connectionOf` compares the times at each read. Consent is kept apart, by context instead of by
 * account.
 */
import {
  authorizationLifeMs,
  type SpotifyConnection,
} from '#features/music/adapter/linkReplies.records.ts';
import type { Database } from '../../core/database.ts';
import { digestOf } from '../../core/signing.ts';
import type { Account, Tools } from '../../core/tools.ts';
import type { Context } from '../contexts.ts';

export const callbackPath = '/functions/v1/spotify-oauth-callback';

export const ownershipOf = (context: Context) =>
  digestOf(`${context.id} ${context.authorityVersion}`);
/**
 * The first digest changes with the context's authority version, the second with the session, so
 * either can go stale alone.
 */
export const versionsOf = ({ account, context }: { account: Account; context: Context }) => ({
  ownership_version: ownershipOf(context),
  session_version: digestOf(`${account.id} ${account.sessionId}`),
});

interface LinkRow {
  revision: number;
  connection_version: string;
  authorized_at: string | null;
  attempt_id: string | null;
  /**
   * Comes from the joined attempt, hence null when the link points to none.
   */
  expires_at: string | null;
}

export function connectionOf({ db, now }: Tools, accountId: string): SpotifyConnection {
  const link = db.get<LinkRow>(
    `SELECT link.*, attempt.expires_at FROM music_link link
       LEFT JOIN music_attempt attempt ON attempt.id = link.attempt_id WHERE link.id = ?`,
    accountId,
  );
  const { authorized_at = null, attempt_id: id, expires_at } = link ?? {};
  // Null while nothing was ever authorised, which tells `disconnected` from
  // `reauthorization_required` below.
  const until =
    authorized_at && new Date(Date.parse(authorized_at) + authorizationLifeMs).toISOString();
  const lapsed = until ? 'reauthorization_required' : 'disconnected';
  // Times are compared as text, which works for ISO strings of one format. At the exact moment of
  // expiry both the connection and the attempt already count as over.
  return {
    status: until && until > now ? 'connected' : lapsed,
    revision: link?.revision ?? 0,
    connection_version: link?.connection_version ?? digestOf(accountId),
    authorized_at,
    reauthorize_after: until,
    pending_attempt:
      id && expires_at && expires_at > now
        ? { id, status: 'pending', expires_at, return_mode: 'web' }
        : null,
  };
}

export interface Attempt {
  id: string;
  account_id: string;
  code_digest: string | null;
  expires_at: string;
  /**
   * 1 only while the link still points to this attempt; once another has taken its place this is
   * 0. Expiry is not part of it.
   */
  is_open: number;
}

/** The authorisation that an address names by its `state`. */
export const attemptOf = (db: Database, query: URLSearchParams) =>
  db.get<Attempt>(
    `SELECT attempt.*, link.attempt_id IS attempt.id AS is_open FROM music_attempt attempt
       JOIN music_link link ON link.id = attempt.account_id WHERE state_digest = ?`,
    digestOf(query.get('state') ?? ''),
  );

export function consentOf(db: Database, contextId: string) {
  const row = db.get<{ public_enabled: number; revision: number }>(
    'SELECT * FROM music_consent WHERE id = ?',
    contextId,
  );
  // Without a row nothing is public and the revision is 0.
  return { public_enabled: row?.public_enabled === 1, revision: row?.revision ?? 0 };
}
