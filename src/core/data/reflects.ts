import { isRecord } from './guards.ts';

/** The backend trims texts, completes addresses, and has no empty text beside null. */
const plain = (value: unknown) =>
  (typeof value === 'string' ? value : JSON.stringify(value ?? null).replace('null', ''))
    .trim()
    .replace(/^https?:\/\//i, '')
    .replace(/\/+$/, '');

/**
 * Whether a record holds what was sent, also where the backend tidied it up or added members of its
 * own. It tells what became of a command that has no id and whose reply was lost.
 */
export function reflects(record: unknown, sent: unknown): boolean {
  if (Array.isArray(sent)) {
    const list = Array.isArray(record) ? record : [];
    return list.length === sent.length && sent.every((one, index) => reflects(list[index], one));
  }
  if (!isRecord(sent)) return !isRecord(record) && plain(record) === plain(sent);
  const members = isRecord(record) ? record : {};
  return Object.entries(sent).every(([name, value]) => reflects(members[name], value));
}
