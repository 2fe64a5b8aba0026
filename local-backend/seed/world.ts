import type { ContextType } from '#core/identity/scope.ts';
import type { Backend } from '../backend.ts';
import { localPublishableKey } from '../core/project.ts';
import { newId } from '../core/tools.ts';
import { ownerOfAlias } from '../domain/aliases.ts';
import type { Party } from '../domain/contexts.ts';
import { companies, workers } from './people.ts';

/** Somebody of the demo world, who sends the same commands as a user does. */
export interface Person {
  accountId: string;
  /** Calls a procedure and gives its reply; a refusal stops the seed. */
  call<T = Record<string, unknown>>(procedure: string, payload: object): Promise<T>;
  /** Calls a server function with a record, or with a form that may hold files. */
  send<T = Record<string, unknown>>(name: string, body: object | FormData): Promise<T>;
}

/** Somebody who acts through one worker or company. */
export interface Actor extends Person, Party {
  acting: { context_type: ContextType; context_id: string };
  act<T = Record<string, unknown>>(procedure: string, payload: object): Promise<T>;
  /** Saves a file by a server function and gives its id. */
  upload(name: string, fields: object, file: Blob): Promise<string>;
}

export interface World {
  /** The part of the address before `@example.com`. */
  as(name: string): Person;
  /** A worker by their login or alias, or a company by its alias, for which its owner acts. */
  through(name: string): Actor;
  /** Moves to that many days before today, at the given time of that day. */
  daysAgo(days: number, time?: string): void;
  /** For what no command of a user covers yet. */
  backend: Backend;
}

export type Seed = (world: World) => Promise<void> | void;

/** A file `NN-feature.ts` in this folder exports one of these; each runs once, in the order of the names. */
export const defineSeed = (seed: Seed): Seed => seed;

/** Through the worker or company that has this alias. */
export function actorOf(backend: Backend, person: Person, alias: string): Actor {
  const { context_type, context_id } = ownerOfAlias(backend.db, alias)!;
  const acting = { context_type, context_id };
  return {
    ...person,
    type: context_type,
    id: context_id,
    acting,
    act: (procedure, payload) => person.call(procedure, { ...acting, ...payload }),
    async upload(name, fields, file) {
      const form = new FormData();
      const sent = { ...acting, action: 'save', request_id: newId(), ...fields };
      for (const [field, value] of Object.entries(sent)) form.append(field, value);
      form.append('file', file);
      return (await person.send<{ item: { id: string } }>(name, form)).item.id;
    },
  };
}

export function openWorld(backend: Backend): World {
  const today = new Date();
  let latest = 0;
  const people = new Map<string, Person>();

  function signIn(name: string): Person {
    const account = backend.auth.byEmail(`${name}@example.com`);
    if (!account) throw new Error(`nobody called ${name} in the demo world`);
    const failed = (what: string, reason: unknown) =>
      new Error(`${name} could not call ${what}: ${String(reason)}`);
    return {
      accountId: account.id,
      // Without the wire: hundreds of commands fill the world, and every test run waits for them.
      async call(procedure, payload) {
        const { run } = backend.procedures.get(procedure)!;
        const sent = JSON.parse(JSON.stringify(payload));
        try {
          const actor = { ...account, sessionId: '' };
          return JSON.parse(backend.command((tools) => run(tools, actor, sent)));
        } catch (error) {
          throw failed(procedure, error);
        }
      },
      async send(fn, body) {
        // A fresh token each time: the clock may have moved by months since the last one.
        const { access_token } = backend.auth.startSession(account);
        const request = new Request(`http://127.0.0.1/functions/v1/${fn}`, {
          method: 'POST',
          headers: { apikey: localPublishableKey, authorization: `Bearer ${access_token}` },
          body: body instanceof FormData ? body : JSON.stringify(body),
        });
        const reply = (await backend.handle(request))!;
        const text = await reply.text();
        const session = backend.auth.accountOf(access_token);
        if (session) backend.auth.signOut(session, 'local');
        if (!reply.ok) throw failed(fn, text);
        return JSON.parse(text);
      },
    };
  }

  function as(name: string): Person {
    const person = people.get(name) ?? signIn(name);
    people.set(name, person);
    return person;
  }

  return {
    backend,
    as,
    through(name) {
      const worker = workers.find(({ login, alias }) => login === name || alias === name);
      const login = worker?.login ?? companies.find(({ alias }) => alias === name)!.owner;
      return actorOf(backend, as(login), worker?.alias ?? name);
    },
    daysAgo(days, time = '10:00') {
      const [hours, minutes] = time.split(':').map(Number);
      // By the calendar: where the clocks have changed since, a day had another length.
      const at = new Date(today);
      at.setDate(at.getDate() - days);
      if (at.setHours(hours!, minutes, 0, 0) > Date.now()) {
        // What is still to come today has just happened, one after the other all the same.
        latest = Math.max(latest + 1, Date.now());
        at.setTime(latest);
      }
      backend.clock.fix(at);
    },
  };
}
