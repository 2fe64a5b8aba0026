import { afterSilence, withWriteTimeout } from '#core/data/writeTimeout.ts';
import { tellIfStaying } from '#core/page/leaving.ts';
import { awaitBackend } from './backendWatch.ts';
import { isReadRequest } from './reads.records.ts';

/** The backend itself ends a procedure after eight seconds. */
const shortest = 8000;
const longest = 25_000;
/**
 * Whatever is unanswered for longer when the network returns was sent into the one that went. Whoever
 * tries again may do so on a slow line, on which other answers are still on their way.
 */
const lostAfter = { online: 1500, 'vesk:backend-back': 1500, 'vesk:try-again': 3000 };
let patience = shortest;

const unanswered = new Map<AbortController, { since: number; address: string }>();

for (const [event, patience] of Object.entries(lostAfter)) {
  globalThis.window?.addEventListener(event, () => {
    for (const [silence, { since, address }] of unanswered) {
      if (Date.now() - since <= patience) continue;
      silence.abort(noAnswer());
      // Whoever asks again in this very moment may have joined the read that ends here.
      void awaitBackend(address);
    }
  });
}

/**
 * `fetch`, except that a read to which nobody says a word is given up, and the backend looked for. A
 * long reply on a slow line may take any time while some of it arrives, and whoever was given up in
 * vain waits longer the next time. Commands and uploads are never cut: nobody knows what became of them.
 * But no screen stays locked for a procedure that the backend has long ended.
 */
export const patientFetch: typeof fetch = (input, init) => send(input, init).catch(tellIfStaying);

const send: typeof fetch = async (input, init) => {
  const address = input instanceof Request ? input.url : input.toString();
  if (!isReadRequest(address, init?.body)) {
    if (!address.includes('/rpc/')) return fetch(input, init);
    const reply = await withWriteTimeout(() => fetch(input, init), longest);
    return reply.body ? new Response(followed(reply.body), reply) : reply;
  }

  const silence = new AbortController();
  const asked = init?.signal;
  const leave = () => silence.abort(asked?.reason);
  if (asked?.aborted) leave();
  asked?.addEventListener('abort', leave);

  const limit = patience;
  let stop = () => {};
  const listen = () => {
    stop();
    stop = afterSilence(limit, () => {
      patience = Math.min(2 * limit, longest);
      silence.abort(noAnswer());
      void awaitBackend(address);
    });
  };
  const end = () => {
    stop();
    unanswered.delete(silence);
    asked?.removeEventListener('abort', leave);
  };

  const began = Date.now();
  // A renewed token that is lost on its way cannot always be asked for again: that takes its full time.
  if (!address.includes('/auth/v1/')) unanswered.set(silence, { since: began, address });
  listen();
  try {
    const reply = await fetch(input, { ...init, signal: silence.signal });
    unanswered.delete(silence);
    if (Date.now() - began < shortest) patience = shortest;
    if (reply.body) return new Response(followed(reply.body, listen, end), reply);
    end();
    return reply;
  } catch (error) {
    end();
    throw error;
  }
};

/**
 * Reads on by itself: what nobody has asked for yet must not look like silence. A reply that ends halfway
 * fails, however much of it has arrived.
 */
function followed(body: ReadableStream<Uint8Array>, onPart?: () => void, onEnd?: () => void) {
  const reader = body.getReader();
  const next = () => withWriteTimeout(() => reader.read(), longest);
  async function readOn(reply: ReadableStreamDefaultController<Uint8Array>): Promise<void> {
    try {
      for (let part = await next(); !part.done; part = await next()) {
        onPart?.();
        reply.enqueue(part.value);
      }
      reply.close();
    } finally {
      onEnd?.();
    }
  }
  return new ReadableStream({ start: (reply) => readOn(reply).catch(tellIfStaying) });
}

const noAnswer = () => new DOMException('No answer', 'TimeoutError');
