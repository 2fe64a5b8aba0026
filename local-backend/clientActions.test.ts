import { expect, it } from 'vitest';
import {
  chooseOperation,
  type Operation,
  type OperationChoice,
} from '#backend/operation.records.ts';
import { isRecord } from '#core/data/guards.ts';
import type { Procedure } from './core/procedure.ts';

const tables = import.meta.glob<object>('../src/**/*.records.ts', { eager: true });
const procedures = import.meta.glob<Procedure>(
  ['./{procedures,functions}/**/*.ts', '!./**/*.{test,fixtures}.ts'],
  { import: 'default', eager: true },
);
const sources = import.meta.glob<string>('./**/*.ts', {
  query: '?raw',
  import: 'default',
  eager: true,
});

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
    return actions.flatMap((action) => actionsIn(chooseOperation(request, { action })));
  }
  if (!Array.isArray(request.parts)) {
    return Object.values(value).flatMap((inner) => actionsIn(inner, depth + 1));
  }
  const named = [...actions, fixed?.action ?? actionOf(request)];
  return named.flatMap((action) => (action ? `${request.name} ${action}` : []));
}

/** The file of a procedure, and those from which it takes its rules. */
function textOf(procedure: string): string {
  const path = Object.keys(procedures).find((one) => procedures[one]!.name === procedure)!;
  const imports = sources[path]!.matchAll(/from '(\.[^']+)'/g);
  const imported = [...imports].map(([, to]) => new URL(to!, `file:///${path}`).pathname);
  return [path, ...imported.map((one) => `.${one}`)].map((one) => sources[one]).join('\n');
}

// Nothing else misses one: the types end at the call, and a screen's tests play the backend themselves.
it('knows every action that the client’s tables name', () => {
  const actions = new Set(Object.values(tables).flatMap((table) => actionsIn({ ...table })));
  expect(actions.size).toBeGreaterThan(130);
  const unknown = [...actions].filter((one) => {
    const [procedure, action] = one.split(' ');
    return !textOf(procedure!).includes(`'${action}'`);
  });
  // It accepts these by the client’s own list of them.
  expect(unknown).toEqual(['manage_skill_endorsements list_public']);
});
