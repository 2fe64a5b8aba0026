// Sends many films in the same moment, in a process of its own: the other clients must not wait for it.
import { readFileSync } from 'node:fs';
import { request } from 'node:http';
import { performance } from 'node:perf_hooks';
import { localPublishableKey } from '#local/core/project.ts';
import type { Visitor } from './crowd.ts';

export interface FilmsToSend {
  url: string;
  visitors: Visitor[];
}
/**
 * `status` is missing when the request failed before a reply ended.
 */
export interface SentFilm {
  ms: number;
  status?: number;
}

const bytes = 30_000_000;
/**
 * A real film that plays; what follows it only adds weight.
 */
const short = readFileSync(
  new URL('../../local-backend/seed/stories/media/pizza.mp4', import.meta.url),
);
const head = Buffer.from('....mdat');
// An MP4 box begins with its size, header included, and then its type. The size takes the place of
// the four dots and covers all that follows the short film, so the box ends exactly with the file.
head.writeUInt32BE(bytes - short.length);
/**
 * The 36 is the length of the random id that `film` puts before this, so the parts add up to
 * 30,000,000 bytes.
 */
const rest = Buffer.alloc(bytes - short.length - head.length - 36, 'film');

/** It plays for seconds and weighs 30 MB, each time another one. */
const film = () => [short, head, Buffer.from(crypto.randomUUID()), rest];

function send(url: string, { token, context_id }: Visitor): Promise<SentFilm> {
  const fields = {
    ...{ context_type: 'worker', context_id, action: 'save', purpose: 'primary' },
    request_id: crypto.randomUUID(),
  };
  const texts = Object.entries(fields).map(
    ([name, value]) =>
      `--film\r\ncontent-disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`,
  );
  const file = 'content-disposition: form-data; name="file"; filename="film.mp4"';
  // The large buffers are shared by all requests; only the id and the form around them are made
  // anew.
  const body = [
    Buffer.from(`${texts.join('')}--film\r\n${file}\r\ncontent-type: video/mp4\r\n\r\n`),
    ...film(),
    Buffer.from('\r\n--film--\r\n'),
  ];
  // The body is ready by now, so building it is not in the time.
  const start = performance.now();
  return new Promise((done) => {
    const end = (status?: number) => done({ ms: performance.now() - start, status });
    const headers = {
      apikey: localPublishableKey,
      authorization: `Bearer ${token}`,
      'content-type': 'multipart/form-data; boundary=film',
      'content-length': body.reduce((size, part) => size + part.length, 0),
    };
    const call = request(`${url}/functions/v1/ephemeral-media`, { method: 'POST', headers });
    // Without `resume` the reply would not be read, and its end would not come.
    call.on('response', (reply) => reply.resume().on('end', () => end(reply.statusCode)));
    // Resolves as well, so one cut connection does not lose the results of the others.
    call.on('error', () => end());
    for (const part of body) call.write(part);
    call.end();
  });
}

process.once('message', async ({ url, visitors }: FilmsToSend) => {
  const sent = await Promise.all(visitors.map((visitor) => send(url, visitor)));
  // Leaves only when the list has been handed over; an earlier exit could lose it.
  process.send!(sent, () => process.exit());
});
