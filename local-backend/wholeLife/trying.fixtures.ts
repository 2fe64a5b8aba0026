import type { PlainRecord } from '#core/data/guards.ts';
import type { Backend } from '../backend.ts';
import { failureOf } from '../core/refusal.ts';
import type { Tools } from '../core/tools.ts';
import type { openTestBackend } from '../testing.ts';
import { allRows, type Asker, withoutIds } from './asking.fixtures.ts';
import { type Command, filled } from './commands.fixtures.ts';

/** What somebody has, by its ids. */
export interface Holdings {
  /** Only the owner may reach it. */
  own: readonly string[];
  /** Everybody may see it, but nobody behind a block. */
  shown: readonly string[];
  /** What a procedure (or `name action`) must be told before it looks for the thing. */
  told(me: Asker): Record<string, object>;
  /** Actions that find nothing of it, as in `manage_news publish`, and rightly so. */
  without: readonly string[];
}

interface People {
  owner: Asker;
  stranger: Asker;
  blocked: Asker;
}

const namesSomething = /^ids?$|_ids?$|Ids?$/;
/** Who acts or is meant, and the ids that a sender makes up. */
const namesNoThing =
  /context_id$|account_id$|^userId$|(?:client|client_request|command|mutation|operation|publication|submission|thumbnail_request)_id$/;
/** Only where the one who looks on is named apart does `context_id` say whom they look at. */
export const thingMembers = (members: object) =>
  Object.keys(members).filter((name) =>
    name === 'context_id'
      ? 'viewer_context_id' in members
      : namesSomething.test(name) && !namesNoThing.test(name),
  );
const here = 'wholeLife/holdings.fixtures.ts';
const nothing = '99999999-2222-4333-8444-555555555555';

/** These are tried with a company's things: only companies make offers of work. */
export const isForCompanies = ({ title }: Command) => /company|offer$/.test(title);

/** Runs what then never happened; gives the refusal that ended it. */
export function rehearse(command: Backend['command'], run: (tools: Tools) => void) {
  const undone = new Error();
  try {
    command((tools) => {
      run(tools);
      throw undone;
    }, 'http://127.0.0.1');
  } catch (error) {
    if (error !== undone) return failureOf(error);
  }
  return null;
}

/**
 * Names the owner's things with every command, by each member that can name one, and says what is wrong.
 * What is the owner's alone must mean as little to others as an id that nothing has; of what everybody
 * may see, they must leave every row as it is that does not name them.
 */
export function tryAll(
  { auth, clock, command, db, functions, procedures }: Awaited<ReturnType<typeof openTestBackend>>,
  commands: readonly Command[],
  { owner, stranger, blocked }: People,
  { own, shown, told, without }: Holdings,
): string[] {
  const countChanges = () => db.get<{ n: number }>('SELECT total_changes() AS n')!.n;
  const stored = new Set(allRows(db));
  /** Whether somebody has written, changed or deleted a row in which they do not stand. */
  const hasMeddled = (me: Asker) =>
    [...stored.symmetricDifference(new Set(allRows(db)))].some(
      (row) => !row.includes(me.own.context!),
    );

  /** What a procedure would answer and change. */
  function wouldDo(me: Asker, name: string, payload: PlainRecord, isWatched: boolean) {
    const procedure = procedures.get(name) ?? functions.get(name)!;
    const done = { answer: '', meddles: false };
    const refusal = rehearse(command, (tools) => {
      const before = countChanges();
      const reply = procedure.run(tools, auth.accountOf(me.token), payload);
      const changes = countChanges() - before;
      done.answer = `${changes} ${reply}`;
      done.meddles = isWatched && changes > 0 && hasMeddled(me);
    });
    return refusal ? { ...done, answer: refusal.message } : done;
  }

  // Without the right ones most commands are refused before they look whose thing it is.
  const revisions = new Map(
    [...stored].map((line) => {
      const { id, revision } = JSON.parse(line.slice(line.indexOf(' ')));
      return [id as string, revision as number | undefined];
    }),
  );
  const toldTo = new Map([owner, stranger, blocked].map((me) => [me, told(me)]));

  /** What somebody does with the things that this member can name. */
  function asking(me: Asker, { title, name, action, members }: Command, member: string) {
    const { type, context, chat, rights } = me.own;
    const { [name]: usual, [title]: special } = toldTo.get(me)!;
    function naming(id: string, expected_revision = 1, isWatched = false) {
      const payload = filled(members, {
        ...{ context_type: type, context_id: context, companyId: context, conversation_id: chat },
        ...{ viewer_context_type: type, viewer_context_id: context },
        ...{ expected_write_version: rights, expected_revision, ...usual, ...special },
        ...{ action, [member]: id },
      });
      return wouldDo(me, name, payload, isWatched);
    }
    function answerTo(id: string, revision: number | undefined): string {
      const { answer } = naming(id, revision);
      return withoutIds(answer.replaceAll(id, nothing));
    }
    const ofNothing = new Map<number | undefined, string>();
    return {
      knows(id: string): boolean {
        const revision = revisions.get(id);
        const answer = answerTo(id, revision);
        if (answer === 'invalid_payload') return false;
        if (!ofNothing.has(revision)) ofNothing.set(revision, answerTo(nothing, revision));
        return answer !== ofNothing.get(revision);
      },
      meddlesWith: (id: string) => naming(id, revisions.get(id), true).meddles,
    };
  }

  /** Whether it asks whose thing the id names; undefined where the owner has no such thing. */
  function asksWhose(one: Command, member: string): boolean | undefined {
    const { knows } = asking(owner, one, member);
    // Who somebody is, everybody may see.
    const secret = member === 'context_id' ? [] : own.filter(knows);
    const seen = shown.filter(knows);
    if (secret.length + seen.length === 0) return undefined;
    const byBlocked = asking(blocked, one, member);
    const byStranger = asking(stranger, one, member);
    return !(
      [...secret, ...seen].some(byBlocked.knows) ||
      secret.some(byStranger.knows) ||
      seen.some(byStranger.meddlesWith)
    );
  }

  // Replies that hold the time must be alike.
  clock.fix(clock.ms());
  const faults: string[] = [];
  const found = new Set<string>();
  const unfound = new Set<string>();
  for (const one of commands) {
    if (one.actor === 'admin' || one.actor === 'anyone') continue;
    for (const member of thingMembers(one.members)) {
      const asks = asksWhose(one, member);
      if (asks !== undefined) found.add(one.title);
      // A sender makes up most of these too.
      else if (member !== 'request_id') unfound.add(one.title);
      if (asks === false) faults.push(`${one.title} does not ask whose ${member} it is`);
    }
  }
  clock.release();
  const missing = unfound.difference(found);
  for (const title of missing.difference(new Set(without)))
    faults.push(
      `${title} finds nothing of the owner's: add it, or the action to \`without\`, in ${here}`,
    );
  for (const title of new Set(without).difference(missing))
    faults.push(`${title} needs no place in \`without\` of ${here}`);
  return faults;
}
