import { readFileSync } from 'node:fs';
import type { Server } from 'node:http';
import { deserialize } from 'node:v8';
import { openClient } from '#local/core/clientFiles.ts';
import { startServer } from '#local/server.ts';

let client: ReturnType<typeof openClient> | undefined;

/** What `prepare.ts` made, read once by each worker. */
function loadPrepared() {
  const demo: unknown = deserialize(readFileSync(process.env.JOURNEY_DEMO!));
  // Where `demoWorld` looks before it seeds.
  Object.assign(globalThis, { quillorantDemo: Promise.resolve(demo) });
  return openClient(process.env.JOURNEY_CLIENT!);
}

/** Where the phone's shell puts the page. */
export const shellOrigin = 'http://localhost';

/**
 * The page of the phone's shell has an address without a port, which no server of a journey can have:
 * a browser that takes this server for its proxy finds it there all the same.
 */
function answerAsProxy(http: Server): void {
  http.on('request', (request) => {
    if (request.url?.startsWith(`${shellOrigin}/`))
      request.url = request.url.slice(shellOrigin.length);
  });
  // Web sockets, and what the journey itself fetches in the page's name.
  http.on('connect', (request, socket) => {
    if (request.url !== 'localhost:80') return void socket.destroy();
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    http.emit('connection', socket);
  });
}

/**
 * A fresh copy of the demo world on a port of its own. Its own 5xx answers go to `faults`;
 * those that a journey asks for are made in the browser and never come this way.
 */
export async function startJourneyServer(faults: string[], sparing: boolean) {
  const pages = (client ??= loadPrepared());
  let ahead = 0;
  // A clock that was moved stands still, and everything written afterwards would have the same time.
  const tick = () => ahead && server.backend.clock.fix(Date.now() + ahead);
  const server = await startServer({
    port: 0,
    memory: true,
    sparing,
    openPages(http) {
      answerAsProxy(http);
      http.on('request', ({ url }, reply) => {
        tick();
        reply.on('finish', () => {
          if (reply.statusCode >= 500) faults.push(`${reply.statusCode} from ${url}`);
        });
      });
      return pages;
    },
  });
  const { backend } = server;
  const { handle } = backend;
  let moving = Promise.resolve();
  backend.handle = async (request) => {
    await moving;
    return handle(request);
  };
  return {
    ...server,
    tick,
    isAhead: () => ahead > 0,
    /** A page that has yet to follow would be refused its token, and could not renew it: it waits. */
    async moveClock(ms: number, movePages: () => Promise<unknown>) {
      const moved = Promise.withResolvers<void>();
      moving = moved.promise;
      ahead += ms;
      tick();
      backend.runTasks();
      await movePages().finally(moved.resolve);
    },
  };
}
