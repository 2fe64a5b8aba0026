import { describe, expect, it } from 'vitest';
import { integer } from '#core/data/exact.ts';
import { createBackendCaller } from './caller.ts';
import { fakeClient } from './caller.fixtures.ts';
import { pickAlias } from './commandParts.records.ts';
import { outcomeOf } from './operation.fixtures.ts';
import { byAction, edge, needed, notMigrated, rpc } from './operation.records.ts';
import { bindOperations, createOperationSender } from './operations.ts';

const size = needed('size', integer(1), 'INVALID_SIZE');
const things = {
  manage: byAction(
    { list: rpc('get_things', 'INVALID_THING', []), grow: edge('things', 'INVALID_THING', [size]) },
    'INVALID_ACTION',
    { usual: 'list', status: 501 },
  ),
  ...notMigrated(['shrink'], (name) => `NO_${name}`),
};

describe('operations that a command chooses', () => {
  it.each([
    [{}, { get_things: { action: 'list' } }],
    [{ action: 'grow', size: 2 }, { things: { action: 'grow', size: 2 } }],
    [{ action: 'grow' }, '400 INVALID_SIZE'],
    [{ action: 'list', size: 2 }, '400 INVALID_THING'],
    [{ action: 'toString' }, '501 INVALID_ACTION'],
    [null, '400 INVALID_THING'],
    [new Date(), '400 INVALID_THING'],
  ])('%j: %j', (command, outcome) => {
    expect(outcomeOf(things.manage, command)).toEqual(outcome);
  });

  it('are sent where they belong, and not at all where they are refused', async () => {
    const { client, sent } = fakeClient();
    const send = createOperationSender(createBackendCaller(client));
    const { manage, shrink } = bindOperations(send, things);
    await manage({ action: 'grow', size: 2, expected_account_id: 'me' });
    await expect(manage({ action: 'burn' })).rejects.toMatchObject({ code: 'INVALID_ACTION' });
    await expect(shrink({})).rejects.toMatchObject({ status: 501, code: 'NO_shrink' });
    expect(sent).toMatchObject([{ name: 'things', body: { action: 'grow', size: 2 } }]);
  });
});

it('takes a value under any of its names, unless they disagree', () => {
  const pick = (command: object) => pickAlias({ ...command }, ['id', 'key'], 'CONFLICT');
  expect([pick({ key: 1 }), pick({ id: 1, key: 1 }), pick({})]).toEqual([1, 1, undefined]);
  expect(() => pick({ id: 1, key: '1' })).toThrow(expect.objectContaining({ code: 'CONFLICT' }));
});
