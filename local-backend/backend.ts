/*
 * Joins the scanned parts, the database, the clock, accounts and realtime into one request
 * handler. Procedures and functions pass through the same steps: token, admission, body, then one
 * transaction around their work. Hints announced by that work are collected meanwhile and reach
 * the listeners once the transaction has returned. Timed tasks and realtime attendance go through
 * the same `command`, so their announcements travel the same way.
 */
import { admit } from './core/actors.ts';
import { openAuth } from './core/auth.ts';
import { answerAuth } from './core/authEndpoints.ts';
import type { Body } from './core/body.ts';
import { createClock, day } from './core/clock.ts';
import { openDatabase } from './core/database.ts';
import type { Files } from './core/files.ts';
import { clearUnusedMedia, openMedia, sendMedia, signedPath } from './core/media.ts';
import { clearNextShelf, prepareStoredFiles } from './core/mediaUpkeep.ts';
import { createOutbox, outboxPage, outboxPath } from './core/outbox.ts';
import { answerPage, isPageOf } from './core/plainPage.ts';
import type { Procedure } from './core/procedure.ts';
import { localPublishableKey } from './core/project.ts';
import { createRealtime, type Hint } from './core/realtime.ts';
import { withBody } from './core/readBody.ts';
import { failureOf, json, refuse } from './core/refusal.ts';
import { findParts } from './core/scan.ts';
import { openSigner } from './core/signing.ts';
import { newId, type Tools } from './core/tools.ts';
import { isRecord } from '#core/data/guards.ts';

export type Backend = ReturnType<typeof openBackend>;

interface BackendOptions {
  /** A file, or the bytes of a copied database to work on in memory. */
  database: string | Uint8Array;
  files: Files;
}

/** The whole backend without a port: `handle` answers a request, or null when it is a page's. */
export function openBackend({ database, files }: BackendOptions) {
  const parts = findParts();
  const clock = createClock();
  const db = openDatabase(database);
  const signer = openSigner(db);
  const outbox = createOutbox();
  const auth = openAuth({ db, clock, signer, outbox });
  const store = { db, clock, files, signer };
  const realtime = createRealtime(parts.channels, {
    accountOf: auth.accountOf,
    mayHear: (channel, account, key) => channel.mayHear(db, account, key),
    // `command` itself reads `realtime` and `listeners`, so this callback can work only after both
    // are set, not while `createRealtime` is still running.
    attended: (channel, key) => command((tools) => channel.attended!(tools, key)),
  });
  const listeners = new Set<(hint: Hint) => void>([realtime.send]);

  /** One transaction; what it announces goes out after the commit. */
  function command<T>(work: (tools: Tools) => T, origin = '', files: Body['files'] = {}): T {
    // Each command has its own list. If the work throws, the loop after the transaction is never
    // reached, so a failed command announces nothing.
    const hints: Hint[] = [];
    const result = db.transaction(() =>
      work({
        db,
        clock,
        now: clock.now(),
        origin,
        joined: realtime.joined,
        accountOf: auth.accountOf,
        media: openMedia(store, origin),
        files,
        // `changed` and `id` come after the spread, so `extra` cannot replace them. The id is
        // returned so that the work can refer to the hint it has just made.
        hint(channel, key = '', extra = {}) {
          const id = newId();
          hints.push({ channel, key, payload: { ...extra, changed: true, id } });
          return id;
        },
      }),
    );
    for (const hint of hints) for (const listener of listeners) listener(hint);
    return result;
  }

  /** The token of somebody who signed in; the public key alone names nobody. */
  function tokenOf(request: Request): string | null {
    const token = /^Bearer (.+)$/.exec(request.headers.get('authorization') ?? '')?.[1];
    return token && token !== localPublishableKey ? token : null;
  }

  /** The hosted backend's words: the client renews a token whose time is over, whatever its own clock says. */
  function refuseToken(token: string): never {
    // `exp` counts seconds and the clock milliseconds: an `exp` of 1000 has run out from 1000000
    // on. A token without readable claims gives NaN, the comparison is false, and the answer is
    // `session_expired`.
    const hasRunOut = Number(signer.claims(token)?.exp) * 1000 <= clock.ms();
    return refuse(401, hasRunOut ? 'JWT expired' : 'session_expired');
  }

  async function call(request: Request, procedure: Procedure | undefined, inPayload: boolean) {
    if (!procedure) refuse(501, 'not_built_yet');
    const token = tokenOf(request);
    // No token means a null account, which `admit` holds against the procedure's actor. A token
    // that names no account is refused and does not count as an anonymous request.
    const account = token ? (auth.accountOf(token) ?? refuseToken(token)) : null;
    admit(procedure.actor, account);
    const { maxUploadBytes } = procedure;
    return withBody(request, { maxUploadBytes, store }, async ({ fields, files }) => {
      // Measuring is awaited here, before the command, because the work inside the transaction is
      // not awaited.
      for (const file of Object.values(files)) {
        file.durationMs = await procedure.measure?.(file.bytes);
      }
      // Procedures find their arguments under `payload`, functions in the fields themselves. From
      // `{ payload: { a: 1 } }` a procedure gets `{ a: 1 }` and a function gets the whole object;
      // a procedure sent no payload gets an empty one.
      const payload = inPayload ? (fields.payload ?? {}) : fields;
      if (!isRecord(payload)) refuse(400, 'invalid_payload');
      const { origin } = new URL(request.url);
      // The reply becomes the response body as it is, so `run` has to return JSON text.
      const reply = command((tools) => procedure.run(tools, account, payload), origin, files);
      return new Response(reply, {
        headers: { 'content-type': 'application/json', 'cache-control': 'no-store' },
      });
    });
  }

  async function callProcedure(request: Request, name: string): Promise<Response> {
    try {
      if (request.headers.get('apikey') !== localPublishableKey) refuse(401, 'api_key_invalid');
      // The `await` matters: without it a rejected call would leave this function past the catch
      // and never become a JSON answer.
      return await call(request, parts.procedures.get(name), true);
    } catch (error) {
      // The status is repeated inside the code, so a wrong API key answers 401 with `PT401`.
      // Functions report the message alone.
      const { status, message } = failureOf(error);
      return json(status, { code: `PT${status}`, message, details: null, hint: null });
    }
  }

  async function callFunction(request: Request, name: string): Promise<Response> {
    try {
      return await call(request, parts.functions.get(name), false);
    } catch (error) {
      const { status, message } = failureOf(error);
      return json(status, { error: message });
    }
  }

  async function handle(request: Request): Promise<Response | null> {
    const { pathname } = new URL(request.url);
    // Plain pages are tried first, so a page wins over any prefix below that its path also
    // matches.
    const plainPage = parts.pages.find((one) => isPageOf(one, pathname));
    if (plainPage) return answerPage(plainPage, request, command);
    // Gives what follows the root: `/functions/v1/abc` becomes `abc`. The bare root gives an empty
    // string, which is falsy, so it falls through to the later checks as a foreign path does.
    const below = (root: string) => (pathname.startsWith(root) ? pathname.slice(root.length) : '');
    const procedure = below('/rest/v1/rpc/');
    if (procedure) return callProcedure(request, procedure);
    const serverFunction = below('/functions/v1/');
    if (serverFunction) return callFunction(request, serverFunction);
    if (below('/auth/v1/')) {
      const token = tokenOf(request);
      // Unlike in `call`, a token that names nobody is not refused here but handed on as a null
      // account.
      return answerAuth(auth, request, token ? auth.accountOf(token) : null);
    }
    if (below(signedPath)) return sendMedia(store, request);
    return pathname === outboxPath ? outboxPage(outbox) : null;
  }

  return {
    auth,
    clock,
    command,
    db,
    handle,
    outbox,
    procedures: parts.procedures,
    functions: parts.functions,
    pages: parts.pages,
    realtime,
    onHint: (listener: (hint: Hint) => void) => void listeners.add(listener),
    /** To be awaited before the first request. */
    prepareFiles: () => prepareStoredFiles(store),
    /** Timed work, and what nobody needs any more. What fails must not hold up the rest for ever. */
    runTasks() {
      const faults: unknown[] = [];
      for (const task of parts.tasks) {
        try {
          // Every task has a transaction of its own, so a failing one leaves the work of the
          // others in place.
          command((tools) => task.run(tools));
        } catch (error) {
          faults.push(error);
        }
      }
      clearUnusedMedia(store);
      clearNextShelf(store);
      auth.clearPassed();
      db.run('DELETE FROM core_reply WHERE created_at < ?', clock.after(-30 * day));
      // The file of recent writes still holds what has been deleted since.
      db.get('PRAGMA wal_checkpoint(TRUNCATE)');
      // Thrown last, so that the clearing above has happened even when tasks failed, and all their
      // faults are reported together.
      if (faults.length > 0) throw new AggregateError(faults, 'timed work failed');
    },
    close() {
      // Realtime goes first because its callbacks still read the database.
      realtime.stop();
      db.close();
    },
  };
}
