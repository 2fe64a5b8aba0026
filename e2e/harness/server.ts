import { readFileSync } from 'node:fs';
import type { Server } from 'node:http';
import { join } from 'node:path';
import { deserialize } from 'node:v8';
import { openClient } from '#local/core/clientFiles.ts';
import { sparing as asSparing } from '#local/core/sparing.ts';
import { startServer } from '#local/server.ts';
import { openGateway } from './gateway.ts';

let client: ReturnType<typeof openClient> | undefined;

/** What `prepare.ts` made, read once by each worker, whose journeys are all of one project. */
function loadPrepared(sparing: boolean): ReturnType<typeof openClient> {
  const demo: unknown = deserialize(readFileSync(process.env.JOURNEY_DEMO!));
  // Where `demoWorld` looks before it seeds.
  Object.assign(globalThis, { quillorantDemo: Promise.resolve(demo) });
  const pages = openClient(join(process.env.JOURNEY_CLIENTS!, sparing ? 'hosted' : 'local'));
  return (request) => {
    const reply = pages(request);
    // A hosted page holds its policy itself, which lets it call another origin.
    if (sparing) reply.headers.delete('content-security-policy');
    return reply;
  };
}

const isCall = /^\/(?:auth|functions|realtime|rest|storage)\/v1\//;

/** Where the phone's shell puts the page. */
export const shellOrigin = 'http://localhost';

/**
 * The page of the phone's shell and the hosted backend have addresses without a port, which no server
 * of a journey can have: a browser that takes this server for its proxy finds them there all the same.
 */
function answerAsProxy(http: Server, others: ReadonlyMap<string, Server>): void {
  http.on('request', (request) => {
    if (request.url?.startsWith(`${shellOrigin}/`))
      request.url = request.url.slice(shellOrigin.length);
  });
  // Calls by TLS, web sockets, and what the journey itself fetches in the page's name.
  http.on('connect', (request, socket) => {
    const isPage = /^(?:localhost:80|127\.0\.0\.1:\d+)$/.test(request.url!);
    const server = isPage ? http : others.get(request.url!);
    if (!server) return void socket.destroy();
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    server.emit('connection', socket);
  });
}

/**
 * A fresh copy of the demo world on a port of its own. Its own 5xx answers go to `faults`;
 * those that a journey asks for are made in the browser and never come this way.
 */
export async function startJourneyServer(faults: string[], sparing: boolean) {
  const pages = (client ??= loadPrepared(sparing));
  let ahead = 0;
  // A clock that was moved stands still, and everything written afterwards would have the same time.
  const tick = () => ahead && server.backend.clock.fix(Date.now() + ahead);
  const follow = (http: Server) =>
    http.on('request', ({ url }, reply) => {
      tick();
      reply.on('finish', () => {
        if (reply.statusCode >= 500) faults.push(`${reply.statusCode} from ${url}`);
      });
    });
  const others = new Map<string, Server>();
  const server = await startServer({
    port: 0,
    memory: true,
    openPages(http) {
      answerAsProxy(http, others);
      follow(http);
      http.on('request', ({ url }) => {
        // A real host would answer with the page.
        if (sparing && isCall.test(url!)) faults.push(`${url} was asked where the page lies`);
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
  const gateway = sparing ? await openGateway(asSparing(backend), server.url, faults) : null;
  if (gateway) follow(gateway.server);
  for (const host of gateway?.hosts ?? []) others.set(`${host}:443`, gateway!.server);
  return {
    ...server,
    async close() {
      await gateway?.close();
      await server.close();
    },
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
