import { readFileSync } from 'node:fs';
import type { Backend } from '../backend.ts';
import { newId } from '../core/tools.ts';
import type { Party } from '../domain/contexts.ts';
import { actorOf, openWorld } from '../seed/world.ts';

/** Stands in everything that Luca writes and sends, so that no trace of it can hide. */
export const mark = 'zqfoglia';
export const said = (what: string) => `${what} ${mark}`;

const bytesOf = (path: string) => readFileSync(new URL(`../seed/${path}`, import.meta.url));
/** No two files are alike: one that others also hold would rightly stay. */
export function picture(word = mark): Blob {
  const bytes = bytesOf('pictures/pane.webp');
  const words = `${word}${newId()}`;
  const added = words.length + (words.length % 2);
  // Inside its last part, which is the picture itself: what lies behind that is no longer kept.
  for (const size of [4, bytes.lastIndexOf('VP8 ') + 4])
    bytes.writeUInt32LE(bytes.readUInt32LE(size) + added, size);
  return new Blob([bytes, words.padEnd(added)]);
}
/** Players skip the box that holds the word. */
export const video = (word: string) =>
  new Blob([
    bytesOf('stories/media/pizza.mp4'),
    new Uint8Array([0, 0, 0, 8 + word.length]),
    `free${word}`,
  ]);
export const pdf = () => new Blob([`%PDF-1.4 ${mark} ${newId()}`]);

// Replies are read as the next command needs them; one that lacks a member fails that command.
// oxlint-disable-next-line typescript/no-explicit-any
export type Reply = Record<string, any>;

/** Acts through one worker or company; a refusal throws. */
export function personIn(backend: Backend, login: string, alias: string) {
  const actor = actorOf(backend, openWorld(backend).as(login), alias);
  const { accountId, acting, type, id, call, act, send, upload } = actor;
  const party: Party = { type, id };
  return {
    ...{ accountId, acting, id, party },
    call: (procedure: string, payload: object) => call<Reply>(procedure, payload),
    act: (procedure: string, payload: object) => act<Reply>(procedure, payload),
    /** For reads that name the viewer apart from whom they look at. */
    look: (procedure: string, payload: object) =>
      call<Reply>(procedure, { viewer_context_type: type, viewer_context_id: id, ...payload }),
    send: (name: string, payload: object) => send<Reply>(name, { ...acting, ...payload }),
    upload: (name: string, fields: object, file = picture()) =>
      upload(name, fields, new File([file], said('Foto'))),
  };
}
export type Actor = ReturnType<typeof personIn>;

export interface Life {
  backend: Backend;
  luca: Actor;
  chiara: Actor;
  sara: Actor;
  /** Sole di Ponente, for which Luca recruits. */
  employer: Actor;
  ferrero: Actor;
}
