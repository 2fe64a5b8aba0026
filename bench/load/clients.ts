/*
 * Measures how a server bears many clients at once and prints the result as tables. `measureLoad`
 * forks the server, waits for its address and signed-in visitors, and lets one simulated client
 * live for each of them. All clients push their replies into one shared list, while a further
 * process sends the big films part of the way through. The server is told to begin just before the
 * clients start and to end only after clients and films are done, because it answers the end with
 * its figures and then exits.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { performance } from 'node:perf_hooks';
import { setTimeout as pause } from 'node:timers/promises';
import { localPublishableKey } from '#local/core/project.ts';
import type { Visitor } from './crowd.ts';
import type { FilmsToSend, SentFilm } from './films.ts';
import type { Opened, ServerFigures } from './server.ts';

/**
 * The server gets this number as its argument and signs in as many people. The films are sent by
 * the first of these, so `films` must not be larger.
 */
const clients = 200;
/** Between two actions of a client, on average. */
const pauseMs = 1000;
/** So many send one of 30 MB in the same moment, while all go on. */
const films = 40;
const searches = ['ada', 'saldatore torino', 'amato', 'sicurezza', 'inglese', 'nadia neri', 'zzz'];

/** A picture of 300 kB as the server reads it, each time another one. */
function picture(): Blob {
  // The random id is repeated until the buffer is full, so two pictures differ over nearly their
  // whole length.
  const bytes = Buffer.alloc(300_000, crypto.randomUUID());
  // Overwrites the beginning only; the size stays at 300,000 bytes.
  Buffer.from(
    '89504e470d0a1a0a0000000d49484452000008000000060008020000000000000004938749444154',
    'hex',
  ).copy(bytes);
  return new Blob([bytes], { type: 'image/png' });
}

interface Reply {
  action: string;
  ms: number;
  /**
   * When the reply was read to its end, on the clock of this process; `print` finds the silences
   * with it.
   */
  at: number;
  /** Nothing when the connection was cut. */
  status?: number;
}

function openClient(url: string, { token, context_id, conversation_id }: Visitor) {
  const acting = { context_type: 'worker', context_id };
  const viewing = { viewer_context_type: 'worker', viewer_context_id: context_id };
  const headers = { apikey: localPublishableKey, authorization: `Bearer ${token}` };
  // Filled by `feed` and used by `like`, so a like goes to a post this client has just read.
  let posts: string[] = [];

  const rpc = (name: string, payload: object) =>
    fetch(`${url}/rest/v1/rpc/${name}`, {
      method: 'POST',
      headers: { ...headers, 'content-type': 'application/json' },
      body: JSON.stringify({ payload }),
    });
  // The order of the keys is the order in which `live` plays them: `feed` has to stay before
  // `like`.
  const actions = {
    async feed() {
      const reply = await rpc('get_post_feed', {
        ...{ ...viewing, feed_mode: 'community', limit: 20, activity_preview: true },
      });
      // A body can be read only once, and `live` reads the original to its end.
      const { items } = await reply.clone().json();
      posts = items.map(({ id }: { id: string }) => id);
      return reply;
    },
    // Turn 21 with 20 posts takes the post at index 1 and likes it; turn 22 takes the next one and
    // sends `liked: false`.
    like: (turn: number) =>
      rpc('manage_post_like', {
        ...acting,
        post_id: posts[turn % posts.length],
        liked: turn % 2 > 0,
      }),
    message: () =>
      rpc('manage_chat_messages', {
        ...{ ...acting, action: 'send', conversation_id, content: 'Ci vediamo domani' },
        client_id: crypto.randomUUID(),
      }),
    search: (turn: number) =>
      rpc('search_public_identities', {
        ...{ ...acting, opportunity_scope: 'career', query: searches[turn % searches.length] },
      }),
    upload() {
      const form = new FormData();
      const fields = { ...acting, action: 'save', request_id: crypto.randomUUID() };
      for (const [name, value] of Object.entries(fields)) form.append(name, value);
      form.append('file', picture());
      // No content type is given here: fetch writes it itself, with the boundary of the form.
      return fetch(`${url}/functions/v1/post-media`, { method: 'POST', headers, body: form });
    },
  };

  // `until` is a time of `performance.now()`, not a duration. An action under way at that moment
  // is still finished and recorded.
  return async function live(until: number, seen: Reply[]) {
    // Not all in step.
    await pause(Math.random() * pauseMs);
    for (let turn = 0; performance.now() < until; turn += 1) {
      for (const [action, run] of Object.entries(actions)) {
        const start = performance.now();
        // A failed request becomes null and is recorded without a status, which `print` counts as
        // cut.
        const reply = await run(turn).catch(() => null);
        await reply?.arrayBuffer();
        const at = performance.now();
        seen.push({ action, ms: at - start, at, status: reply?.status });
        // Evenly spread between 0 and 2000 ms, which makes `pauseMs` the average.
        await pause(2 * Math.random() * pauseMs);
        if (performance.now() >= until) return;
      }
    }
  };
}

const ms = (value: number) => `${value.toFixed(value < 10 ? 1 : 0)} ms`;
/**
 * Takes a time that was really measured, without interpolating: of ten times, 0.5 gives the fifth
 * shortest and 0.95 the longest. An empty list gives 0.
 */
const percentile = (times: readonly number[], part: number) =>
  times.toSorted((one, other) => one - other)[Math.ceil(times.length * part) - 1] ?? 0;

function print(
  seen: readonly Reply[],
  sent: readonly Reply[],
  begun: number,
  { cpu, longestBlock, memory, calls }: ServerFigures,
) {
  // Films have a row of their own and are not in `all`, where their long times would hide those of
  // the everyday actions.
  const rows = [
    ...Map.groupBy(seen, ({ action }) => action),
    ['all', seen] as const,
    ['film', sent] as const,
  ];
  console.table(
    Object.fromEntries(
      rows.map(([action, replies]) => {
        const times = replies.map((reply) => reply.ms);
        return [
          action,
          {
            replies: replies.length,
            median: ms(percentile(times, 0.5)),
            'of 95 %': ms(percentile(times, 0.95)),
            longest: ms(Math.max(...times)),
            refused: replies.filter(({ status = 0 }) => status >= 400).length,
            cut: replies.filter(({ status }) => status === undefined).length,
          },
        ];
      }),
    ),
  );
  // With the start at 100 and replies at 130 and 190 the gaps are 30 and 60, so the silence is 60.
  // After `slice(1)`, `index` points at the moment before `at`.
  const moments = [begun, ...seen.map(({ at }) => at).toSorted((one, other) => one - other)];
  const silence = Math.max(...moments.slice(1).map((at, index) => at - moments[index]!));
  console.log(`longest time without any reply: ${ms(silence)}`);
  console.log(
    `server: ${ms(cpu / seen.length)} of its processor for each call, longest block ${ms(longestBlock)}, most memory ${memory.toFixed()} MB`,
  );
  // The procedures that took the most time in total come first, even if a single call of them is
  // short.
  console.table(
    Object.fromEntries(
      Object.entries(calls)
        .toSorted(([, one], [, other]) => other.total - one.total)
        .map(([name, { count, total, longest }]) => [
          name,
          { calls: count, 'of its thread': ms(total / count), longest: ms(longest) },
        ]),
    ),
  );
}

async function sendFilms(work: FilmsToSend): Promise<Reply[]> {
  const sender = fork(new URL('films.ts', import.meta.url));
  sender.send(work);
  const [sent] = (await once(sender, 'message')) as [SentFilm[]];
  // `at` is the same for all films, the moment their list arrived; only `ms` was measured film by
  // film.
  return sent.map((film) => ({ action: 'film', at: performance.now(), ...film }));
}

/** Many people at once in a crowded world: how long each waits, and what keeps the server busy. */
export async function measureLoad(seconds: number): Promise<void> {
  const server = fork(new URL('server.ts', import.meta.url), [String(clients)]);
  // The server sends this once its world is filled, so the filling is not part of the measurement.
  const [{ url, visitors }] = (await once(server, 'message')) as [Opened];
  const lives = visitors.map((visitor) => openClient(url, visitor));
  server.send('begin');
  const begun = performance.now();
  const seen: Reply[] = [];
  const everyday = Promise.all(lives.map((live) => live(begun + seconds * 1000, seen)));
  // Three tenths of the whole time: in a run of 60 seconds the films start after 18.
  await pause(seconds * 300);
  const sent = await sendFilms({ url, visitors: visitors.slice(0, films) });
  await everyday;
  server.send('end');
  const [figures] = (await once(server, 'message')) as [ServerFigures];
  print(seen, sent, begun, figures);
}
