import { expect, it, vi } from 'vitest';
import {
  chooseOperation,
  type Operation,
  type OperationChoice,
} from '#backend/operation.records.ts';
import { isRecord } from '#core/data/guards.ts';
import { readCommands } from './wholeLife/commands.fixtures.ts';

vi.mock('#core/data/exact.ts', async (load) => {
  const { notingRules } = await import('./wholeLife/commands.fixtures.ts');
  return notingRules(await load());
});

const tables = import.meta.glob<object>('../src/**/*.records.ts', { eager: true });

/** A row of a table, or a request alone. */
interface Row {
  request?: OperationChoice;
  fixed?: { action?: string };
  actions?: readonly string[];
}

/** The action that goes with every command. */
function actionOf({ parts }: Operation): string | undefined {
  for (const { members, read } of parts) {
    if (members.some((name) => name !== 'action')) continue;
    try {
      const { action } = read({}, {}) as { action?: string };
      if (action) return action;
    } catch {
      // This part looks at the command.
    }
  }
  return undefined;
}

/** Each procedure with each of its actions, as in `manage_post create`. */
function actionsIn(value: unknown, depth = 0): string[] {
  if (!isRecord(value) || depth > 2) return [];
  const { request = value as unknown as Operation, fixed, actions = [] } = value as Row;
  if (typeof request === 'function') {
    const named = [...actions, ...(fixed?.action ? [fixed.action] : [])];
    return named.flatMap((action) => actionsIn(chooseOperation(request, { action })));
  }
  if (!Array.isArray(request.parts)) {
    return Object.values(value).flatMap((inner) => actionsIn(inner, depth + 1));
  }
  const named = [...actions, fixed?.action ?? actionOf(request)];
  return named.flatMap((action) => (action ? `${request.name} ${action}` : []));
}

// Nothing else misses one: the types end at the call, and a screen's tests play the backend themselves.
it('knows every action that the client’s tables name', async () => {
  const accepted = new Set((await readCommands()).map(({ title }) => title));
  const actions = new Set(Object.values(tables).flatMap((table) => actionsIn({ ...table })));
  expect(actions.size).toBeGreaterThan(150);
  expect([...actions.difference(accepted)]).toEqual([]);
});

const procedures = import.meta.glob<string>(['./{procedures,functions}/**/*.ts', '!**/*.test.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
});
const journeys = import.meta.glob<string>(['../e2e/**/*.ts', '!**/*.try.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
});

// That the backend knows a repeated command by its id does not yet let anybody repeat it.
it('has trouble in a journey with everything whose commands have an id', () => {
  const names = Object.values(procedures)
    .filter((source) => /^  idempotency\b/m.test(source))
    .flatMap((source) => /^  name: '(.+)'/m.exec(source)?.[1] ?? []);
  expect(names.length).toBeGreaterThan(20);
  const all = Object.values(journeys).join('\n');
  const trouble = String.raw`(?:(?:lose|hold)[A-Z]\w+\(\s*\w+,\s*|procedure: )`;
  const untried = names.filter((name) => !new RegExp(`${trouble}'${name}'`).test(all));
  expect(untried, 'lose its reply, as an entry in e2e/product/commands.ts does').toEqual([]);
});
