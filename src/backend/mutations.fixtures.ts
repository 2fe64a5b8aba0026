import { vi } from 'vitest';
import { isRecord } from '#core/data/guards.ts';
import type { Call } from './call.records.ts';

export interface Mutation {
  kind: 'more' | 'less' | 'type' | 'context';
  /** Where it differs, such as `items.0.id`. */
  path: string;
  value: unknown;
}

const typeless = Symbol('a value of no type that JSON knows');
const wrongType = (value: unknown) => (typeof value === 'string' ? 7 : isRecord(value) ? [] : 'x');

/**
 * Every reply that differs from a good one in a single place: a member more, a member less, a value
 * of another type, or somebody else's context. For rules, and for screens that must outlive them.
 */
export function* mutationsOf(value: unknown, path = ''): Generator<Mutation> {
  if (path) yield { kind: 'type', path, value: value === null ? typeless : wrongType(value) };
  if (typeof value !== 'object' || value === null) return;
  const copy = (change: (draft: Record<string, unknown>) => void) => {
    const draft = (Array.isArray(value) ? [...value] : { ...value }) as Record<string, unknown>;
    change(draft);
    return draft;
  };
  const below = path && `${path}.`;
  if (!Array.isArray(value)) {
    yield { kind: 'more', path, value: { ...value, unexpected: 'x' } };
  }
  for (const [name, member] of Object.entries(value)) {
    const at = below + name;
    if (!Array.isArray(value)) {
      yield { kind: 'less', path: at, value: copy((draft) => delete draft[name]) };
    }
    if (name.endsWith('context_id')) {
      yield {
        kind: 'context',
        path: at,
        value: copy((draft) => (draft[name] = '00000000-0000-4000-8000-000000000999')),
      };
    }
    for (const mutation of mutationsOf(member, at)) {
      yield { ...mutation, value: copy((draft) => (draft[name] = mutation.value)) };
    }
  }
}

/**
 * What a reply cannot do without: the members that refuse it when they are missing or of another
 * type. Start from the richest reply, so that every member is tried.
 */
export function demandedOf<Command>(
  row: Pick<Call<Command, unknown>, 'read'>,
  command: Command,
  reply: object,
): string[] {
  vi.spyOn(console, 'warn').mockReturnValue();
  const isRefused = (data: unknown) => {
    try {
      row.read(data, command);
      return false;
    } catch {
      return true;
    }
  };
  if (isRefused(reply)) throw new Error('the reply itself is refused');
  const broken = [...mutationsOf(reply)].filter(
    ({ kind, value }) => (kind === 'less' || kind === 'type') && isRefused(value),
  );
  return [...new Set(broken.map(({ path }) => path))];
}
