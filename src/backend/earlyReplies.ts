import { patientFetch } from './patience.ts';

const freshMs = 15_000;
const replies = new Map<string, Promise<Response | null>>();

/** The same question of the same session, word by word. */
const keyOf = (...asked: readonly unknown[]) => JSON.stringify(asked);

/**
 * Calls the backend before the backend's client is loaded, which takes the reply over. Whoever reads
 * the reply here has to read a clone of it.
 */
export function askEarly(
  address: string,
  headers: Record<'apikey' | 'Authorization', string>,
  command: object = {},
): Promise<Response | null> {
  const body = JSON.stringify(command);
  const reply = patientFetch(address, {
    method: 'POST',
    headers: { ...headers, 'Content-Type': 'application/json' },
    body,
  });
  const key = keyOf(address, headers.Authorization, body);
  const kept = reply.then(
    (response) => (response.ok ? response : null),
    (error: Error) => {
      replies.delete(key);
      // Asked once more, whoever waits already would not hear of the silence for as long again.
      if (error.name === 'TimeoutError') throw error;
      return null;
    },
  );
  kept.catch(() => {});
  replies.set(key, kept);
  // Whoever asks the same much later wants to know how things are by then.
  setTimeout(() => replies.delete(key), freshMs);
  return kept;
}

/** A reply is given once; null when there is none that can be used. */
export function takeEarlyReply(
  address: string,
  authorization: string | null,
  body: unknown,
): Promise<Response | null> | null {
  const key = keyOf(address, authorization, body);
  const reply = replies.get(key) ?? null;
  replies.delete(key);
  return reply;
}
