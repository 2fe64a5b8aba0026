import { isStrictTimestamp } from '#core/data/time.ts';
import { refuse } from './refusal.ts';
import { digestOf } from './signing.ts';
import type { Tools } from './tools.ts';

/** Account, procedure and the command's id. */
type CommandKey = readonly [string, string, string];

/**
 * What is kept of a command so that it can be answered again. No erasure and no deletion reaches
 * into a receipt, so it may hold ids, flags, numbers, times and codes, and nothing that people wrote.
 */
export function openReceipt({ db, now }: Tools, key: CommandKey, payload: object) {
  const content = digestOf(canonical(payload));
  const earlier = db.get<{ content: string; reply: string }>(
    'SELECT * FROM core_reply WHERE account_id = ? AND procedure = ? AND request_id = ?',
    ...key,
  );
  if (earlier && earlier.content !== content) refuse(409, 'request_id_reused');
  return {
    /** As JSON; undefined when the command is new. */
    earlier: earlier?.reply,
    keep(receipt: unknown) {
      const text = JSON.stringify(receipt, (name, value: unknown) => {
        if (typeof value !== 'string' || !isWritten(name, value)) return value;
        throw new Error(`${key[1]}: a receipt cannot keep "${name}". Add remember() and again().`);
      });
      db.run('INSERT INTO core_reply VALUES (?, ?, ?, ?, ?, ?)', ...key, content, text, now);
    },
  };
}

const proseMember = /(?:^|_)(?:alias|body|content|description|message|name|notes?|text|title)$/;
const code = /^(?:[a-z0-9_:.-]*|[A-Z0-9_]+)$/;

function isWritten(name: string, value: string): boolean {
  if (/(?:^|_)(?:id|key|version)$/.test(name) || isStrictTimestamp(value)) return false;
  return proseMember.test(name) || !code.test(value);
}

/** The same text for the same content, whatever the order of the members. */
function canonical(value: unknown): string {
  return JSON.stringify(value, (_name, member: unknown) =>
    typeof member === 'object' && member !== null && !Array.isArray(member)
      ? Object.fromEntries(Object.entries(member).sort(([a], [b]) => (a < b ? -1 : 1)))
      : member,
  );
}
