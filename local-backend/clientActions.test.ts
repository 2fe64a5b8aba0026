import { expect, it, vi } from 'vitest';
import {
  chooseOperation,
  type Operation,
  type OperationChoice,
} from '#backend/operation.records.ts';
import { isRecord } from '#core/data/guards.ts';
import { type Command, readCommands, sampleOf } from './wholeLife/commands.fixtures.ts';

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

interface Request {
  /** The procedure with its action, as in `manage_post create`. */
  title: string;
  operation: Operation;
}

function requestsIn(value: unknown, depth = 0): Request[] {
  if (!isRecord(value) || depth > 2) return [];
  const { request = value as unknown as Operation, fixed, actions = [] } = value as Row;
  if (typeof request === 'function') {
    const named = [...actions, ...(fixed?.action ? [fixed.action] : [])];
    // Some choose by another member than the action, and know what they mean without one.
    return [...named, undefined].flatMap((action) => {
      try {
        return requestsIn(chooseOperation(request, action ? { action } : {}));
      } catch {
        return [];
      }
    });
  }
  if (!Array.isArray(request.parts)) {
    return Object.values(value).flatMap((inner) => requestsIn(inner, depth + 1));
  }
  if (typeof request.name !== 'string') return [];
  const named = [...actions, fixed?.action ?? actionOf(request)];
  return named.map((action) => ({
    title: action ? `${request.name} ${action}` : request.name,
    operation: request,
  }));
}
const requests = Object.values(tables).flatMap((table) => requestsIn({ ...table }));

// Nothing else misses one: the types end at the call, and a screen's tests play the backend themselves.
it('knows every action that the client’s tables name', async () => {
  const accepted = new Set((await readCommands()).map(({ title }) => title));
  const actions = new Set(requests.flatMap(({ title }) => (title.includes(' ') ? title : [])));
  expect(actions.size).toBeGreaterThan(150);
  expect([...actions.difference(accepted)]).toEqual([]);
});

/** What leaves the device of a command that says everything which the backend knows. */
function sentOf({ parts }: Operation, members: Command['members']): Set<string> {
  const sent = new Set(parts.flatMap((part) => part.members));
  const everything = Object.fromEntries(
    Object.entries(members).map(([name, rule]) => [name, sampleOf(rule)]),
  );
  // Not every part names its members.
  const command = new Proxy(everything, {
    get(values, name: string) {
      sent.add(name);
      return values[name];
    },
  });
  for (const part of parts) {
    try {
      for (const name of Object.keys(part.read(command, {}))) sent.add(name);
    } catch {
      // The sample does not fit here, but its member was asked for.
    }
  }
  return sent;
}

/** One form of `accepts` serves several actions here, and these members belong to another one. */
const ofOtherActions = [
  ...['manage_company_needs list: needId', 'manage_company_needs list: need'],
  ...['manage_company_projects list: projectId', 'manage_company_projects list: project'],
  'manage_company_verification in_review: rejection_reason',
  'manage_company_verification approve: rejection_reason',
  'manage_worker_tax_profile get: profile',
  'create_job_request: edit_job_id',
];

// Members that such a request doesn't know are dropped in silence: a new field would be typed, and
// confirmed with a word of success, without ever leaving the device.
it('is sent every member that it takes, also where the client drops unknown ones', async () => {
  const lenient = requests.filter(({ operation }) => operation.members === 'any');
  expect(lenient.length).toBeGreaterThan(100);
  const forgotten = (await readCommands()).flatMap(({ title, members }) => {
    const senders = lenient.filter((request) => request.title === title);
    if (senders.length === 0) return [];
    const sent = new Set(senders.flatMap(({ operation }) => [...sentOf(operation, members)]));
    return Object.keys(members).flatMap((name) => (sent.has(name) ? [] : `${title}: ${name}`));
  });
  expect(forgotten.sort()).toEqual(ofOtherActions.sort());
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
