/*
 * Checks that operations bound from a table of calls send the right payload and refuse replies
 * that break their rule. `answering` binds the table `calls` to a sender that records each payload
 * and returns one fixed reply, so a test picks the reply first and calls the service after. Result
 * types are checked beside the values.
 */
import { expect, expectTypeOf, it, vi } from 'vitest';
import { count, exact, integer, list, text } from '#core/data/exact.ts';
import { call, echoes } from './call.records.ts';
import { byAction, needed, part, payloadOf, chooseOperation, rpc } from './operation.records.ts';
import { bindOperations } from './operations.ts';

const size = needed('size', integer(1), 'INVALID_SIZE');
const manage = byAction(
  { list: rpc('things', 'INVALID_THING', []), grow: rpc('things', 'INVALID_THING', [size]) },
  'INVALID_ACTION',
);
const names = exact({ names: list(text()) });
const grown = exact({ size: count });
/** Lists where the command names no action. */
const usual = rpc('things', 'INVALID_THING', [
  part(['action'], ({ action = 'list' }) => ({ action })),
]);
const calls = {
  open: call<{ action: 'list' }>(usual).repliesByAction({ list: names }, 'BAD_REPLY'),
  grow: call<{ size: number }>(manage, { action: 'grow' })
    .replies(grown, 'BAD_REPLY')
    .where(echoes('size'), 'OTHER_SIZE')
    .gives((reply) => reply.size),
  manage: call<{ action: 'list' } | { action: 'grow'; size: number }>(manage).repliesByAction(
    { list: names, grow: grown },
    'BAD_REPLY',
  ),
};

function answering(data: unknown) {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const sent: unknown[] = [];
  const service = bindOperations(async (choice, command) => {
    // Recorded before the reply is returned, so `sent` holds the payload even where the reply is
    // then refused.
    sent.push(payloadOf(chooseOperation(choice, command), command));
    return { data };
  }, calls);
  return { service, sent };
}

it('gives the checked value, and no command can name another action than its row', async () => {
  const { service, sent } = answering({ size: 2 });
  // The cast to `object` hides the extra `action` from the type checker. At run time the command
  // does carry `list`, and the payload must still say `grow`.
  const value = await service.grow({ size: 2, ...({ action: 'list' } as object) });
  expectTypeOf(value).toEqualTypeOf<number>();
  expect([value, sent]).toEqual([2, [{ action: 'grow', size: 2 }]]);
});

// Both rows ask for size 2. The text '2' breaks the rule `count`, while 3 keeps it and fails only
// because it does not echo the command.
it.each([
  [{ size: '2' }, 'BAD_REPLY'],
  [{ size: 3 }, 'OTHER_SIZE'],
])('refuses the reply %j with %s', async (data, code) => {
  await expect(answering(data).service.grow({ size: 2 })).rejects.toMatchObject({
    status: 503,
    code,
  });
});

it('checks a reply by the rule of its action', async () => {
  const { service } = answering({ names: ['a'] });
  const listed = await service.manage({ action: 'list' });
  expectTypeOf(listed).toEqualTypeOf<{ names: string[] }>();
  expect(listed.names).toEqual(['a']);
  await expect(service.manage({ action: 'grow', size: 1 })).rejects.toMatchObject({
    code: 'BAD_REPLY',
  });
  // The command names no action, so the default in `usual` supplies `list` and the same reply
  // passes.
  await expect(service.open({} as never)).resolves.toEqual(listed);
});
