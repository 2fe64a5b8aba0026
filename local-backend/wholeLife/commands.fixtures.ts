import type * as Rules from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { Procedure } from '../core/procedure.ts';

type Rule = Rules.Rule<unknown>;
type Members = Readonly<Record<string, Rule>>;

/** What a procedure accepts, for one of its actions. */
export interface Command {
  /** As in `manage_post create`. */
  title: string;
  name: string;
  actor: Procedure['actor'];
  action: string | undefined;
  members: Members;
}

/** Of each rule: the values that it allows, or the members of each form that a record may have. */
const contents = new WeakMap<object, readonly unknown[]>();
const contentOf = (rule: object | undefined) => (rule && contents.get(rule)) ?? [];
const optionals = new WeakSet<object>();

/**
 * Stands in for `#core/data/exact.ts`. A rule cannot be asked what it allows, so that is noted when it
 * is made: `readCommands` serves only tests that mock the module with this.
 */
export function notingRules(rules: typeof Rules): typeof Rules {
  const noted = <Make extends (...given: never[]) => object>(
    make: Make,
    contentFrom: (...given: Parameters<Make>) => readonly unknown[],
    isOptional = false,
  ) =>
    ((...given: Parameters<Make>) => {
      const rule = make(...given);
      contents.set(rule, contentFrom(...given));
      if (isOptional) optionals.add(rule);
      return rule;
    }) as Make;
  return {
    ...rules,
    oneOf: noted(rules.oneOf, (...values) => values),
    exact: noted(rules.exact, (members) => [members]),
    having: noted(rules.having, (members) => [members]),
    either: noted(rules.either, (...both) => both.flatMap(contentOf)),
    both: noted(rules.both, (...both) => both.flatMap(contentOf)),
    also: noted(rules.also, contentOf),
    optional: noted(rules.optional, contentOf, true),
    maybe: noted(rules.maybe, contentOf, true),
  };
}

/** All that the backend accepts. */
export async function readCommands(): Promise<Command[]> {
  const files = import.meta.glob<Procedure>(
    ['../{procedures,functions}/**/*.ts', '!../**/*.{test,fixtures}.ts'],
    { import: 'default' },
  );
  const procedures = await Promise.all(Object.values(files).map((load) => load()));
  return procedures.flatMap(({ name, actor, accepts }) => {
    const forms = contentOf(accepts) as Members[];
    if (forms.length === 0) throw new Error(`${name}: nobody can tell what \`accepts\` allows`);
    return forms.flatMap((members) => {
      const { action: rule } = members;
      const actions: (string | undefined)[] = [...(contentOf(rule) as string[])];
      if (!rule || optionals.has(rule)) actions.push(undefined);
      return actions.map((action) => ({
        ...{ title: action ? `${name} ${action}` : name, name, actor, action, members },
      }));
    });
  });
}

const id = '11111111-2222-4333-8444-555555555555';
/** One of them fits almost every member. */
const samples = [
  ...[id, 1, 0, true, 'worker', 'career', 'a'.repeat(64), 'Parole '.repeat(20).trim()],
  ...['2031-03-01T09:00:00.000Z', '2031-03-01', '09:00', {}, [], [id], 10, null],
];

/** Anything that the rule allows. */
export function sampleOf(rule: Rule): unknown {
  const made = contentOf(rule).map((one) =>
    typeof one === 'object' && one ? filled(one as Members, {}) : one,
  );
  return [...made, ...samples].find((value) => rule(value));
}

/** A payload of these members: what is `given`, and anything that fits for the others that it needs. */
export function filled(members: Members, given: PlainRecord): PlainRecord {
  const payload: PlainRecord = {};
  for (const [name, rule] of Object.entries(members)) {
    if (given[name] !== undefined) payload[name] = rule(given[name]) ? given[name] : [given[name]];
    else if (!optionals.has(rule)) payload[name] = sampleOf(rule);
  }
  return payload;
}
