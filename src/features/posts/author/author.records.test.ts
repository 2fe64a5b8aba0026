/*
 * Checks the rules that decide what can be done with an author, without rendering anything.
 * Replies go through the validator, which yields a small standing or throws; standings go through
 * the choice of command, which is compared by its label or title; and loose records are turned
 * into targets. The tables change a valid starting value row by row, so each row shows what its
 * change alone brings about.
 */
import { describe, expect, it } from 'vitest';
import { statusReply, worker } from '#features/ephemeral/runtime/ephemeralRuntime.fixtures.tsx';
import {
  type AuthorConnection,
  authorCommandFor,
  validateAuthorConnection,
} from './author.records.ts';
import { authorTarget } from './authorTarget.records.ts';

const accepted = statusReply('accepted');

describe('the standing towards an author', () => {
  // A request is possible from `none` alone, and there too it depends on the permission in the
  // reply.
  it.each([
    ['none', true],
    ['pending_outgoing', false],
    ['pending_incoming', false],
    ['accepted', false],
    ['blocked', false],
  ] as const)('is read from the reply: %s', (status, canRequest) => {
    // The first reply comes wrapped in `data` and the second bare, so both accepted shapes are
    // covered.
    expect(validateAuthorConnection({ data: statusReply(status) })).toEqual({ status, canRequest });
    expect(validateAuthorConnection(statusReply(status, false)).canRequest).toBe(false);
  });

  // Each row spoils a valid reply. Several spoil the agreement between members, such as
  // `can_message` true for a stranger, so checking each member by itself would let them through.
  it.each<[string, object]>([
    ['a chat with a stranger', { ...statusReply('none'), can_message: true }],
    ['a connection without a chat', { ...accepted, can_message: false }],
    ['another revision', { ...accepted, revision: 4 }],
    ['another connection', { ...accepted, connection_id: 'other' }],
    ['a connection that is none', { ...accepted, connection: null, connection_id: null }],
    [
      'a version that is too short',
      { ...accepted, write_access: { can_manage: true, version: 'a' } },
    ],
    ['a member more', { ...accepted, extra: 1 }],
    ['an unknown state', { ...accepted, status: 'friends' }],
    [
      'a request that waits twice',
      {
        ...statusReply('pending_outgoing'),
        connection: { ...statusReply('pending_outgoing').connection, status: 'pending_outgoing' },
      },
    ],
  ])('refuses %s', (_what, reply) => {
    // One code for all of them: callers learn that the reply is unusable, not which member was
    // wrong.
    expect(() => validateAuthorConnection(reply)).toThrow('INVALID_POST_AUTHOR_CONNECTION');
  });
});

const author = worker('author');
const idle = { mutation_status: 'idle', mutation_target: null } as const;
const stranger: AuthorConnection = { status: 'none', canRequest: true };
const friend: AuthorConnection = { status: 'accepted', canRequest: false };

// Each row holds what differs from an idle stranger with chat available; a null label means that
// no command is offered. The last row also sets `hasFailed`, which shows that an unsettled request
// goes before a failed read.
it.each<[string, Partial<Parameters<typeof authorCommandFor>[0]>, string | null]>([
  ['a stranger', {}, 'Collegati all’autore'],
  ['somebody not read yet', { connection: null }, 'Verifica collegamento'],
  ['somebody who could not be read', { hasFailed: true }, 'Riprova verifica collegamento'],
  ['for one who may only look', { connection: { status: 'none', canRequest: false } }, null],
  [
    'somebody who was asked',
    { connection: { status: 'pending_outgoing', canRequest: false } },
    'Richiesta di collegamento inviata',
  ],
  [
    'somebody who asked',
    { connection: { status: 'pending_incoming', canRequest: false } },
    'Gestisci richiesta ricevuta in Network',
  ],
  ['a friend', { connection: friend }, 'Messaggio all’autore'],
  ['a friend where there is no chat', { connection: friend, canChat: false }, null],
  ['somebody blocked', { connection: { status: 'blocked', canRequest: false } }, null],
  [
    'whoever is being asked',
    { request: { mutation_status: 'pending', mutation_target: author } },
    'Invio richiesta di collegamento',
  ],
  [
    'whoever may have been asked',
    { request: { mutation_status: 'uncertain', mutation_target: author }, hasFailed: true },
    'Verifica richiesta di collegamento precedente',
  ],
])('offers for %s what can be done', (_who, standing, label) => {
  // `standing` is spread last so that a row can override any of the defaults, `canChat` included.
  const usual = { target: author, request: idle, connection: stranger, hasFailed: false };
  const command = authorCommandFor({ ...usual, canChat: true, ...standing });
  expect(command?.label ?? null).toBe(label);
});

// The uncertain request belongs to another author, so the checks for this one are passed over and
// the stranger's branch finds the state not idle. The label equals that of a possible request, so
// `act` and `title` are what tell them apart.
it('asks one author after the other', () => {
  const command = authorCommandFor({
    target: author,
    request: { mutation_status: 'uncertain', mutation_target: worker('other') },
    connection: stranger,
    hasFailed: false,
    canChat: true,
  });
  expect(command).toMatchObject({ act: null, title: 'Completa prima la richiesta in corso' });
});

// The type may stand under `type` or `context_type`. An unknown type, an empty id or no record at
// all gives null.
it.each([
  [
    { type: 'company', context_id: 'c' },
    { context_type: 'company', context_id: 'c' },
  ],
  [{ context_type: 'admin', context_id: 'c' }, null],
  [{ context_type: 'worker', context_id: '' }, null],
  [null, null],
])('knows who is behind %j', (record, target) => {
  expect(authorTarget(record)).toEqual(target);
});
