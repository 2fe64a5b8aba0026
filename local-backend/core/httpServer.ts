import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { WebSocketServer } from 'ws';
import type { Backend } from '../backend.ts';
import { createTurns } from './turns.ts';

const maxBodyBytes = 256 * 1024 * 1024;
const ownHosts = /^(?:127\.0\.0\.1|localhost|\[::1\])(?::\d+)?$/;

/** Answers with a page or file; null when it has written to `outgoing` by itself. */
type PageHandler = (
  request: Request,
  incoming: IncomingMessage,
  outgoing: ServerResponse,
) => Response | null;

/** Carries requests and web sockets to the backend; what is no call of it goes to the pages. */
export async function createHttpServer(
  backend: Backend,
  openPages: (server: Server) => PageHandler | Promise<PageHandler>,
) {
  // A client that sends on a line which is closed just then learns only that it was cut off.
  const server = createServer({ keepAliveTimeout: 120_000 });
  const pages = await openPages(server);
  const underWay = new Set<Promise<void>>();
  server.on('request', (incoming, outgoing) => {
    const answered = answer(backend, pages, incoming, outgoing)
      .catch((error: unknown) => {
        if (!outgoing.destroyed) console.error('local backend:', error);
        outgoing.destroy();
      })
      .finally(() => underWay.delete(answered));
    underWay.add(answered);
  });
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 });
  server.on('upgrade', (request, socket, head) => {
    const isOurs = request.url?.startsWith('/realtime/v1/websocket');
    // Under hot reload another listener takes the sockets of the development server.
    if (!isOurs && server.listenerCount('upgrade') > 1) return;
    if (!isOurs || !isOwn(request) || !isSameOrigin(request)) return void socket.destroy();
    sockets.handleUpgrade(request, socket, head, (webSocket) => {
      const line = {
        send: (text: string) => webSocket.send(text),
        end: () => webSocket.terminate(),
      };
      webSocket.on('message', (data, binary) => {
        try {
          if (!binary) backend.realtime.receive(line, String(data as Buffer));
        } catch (error) {
          // Thrown out of a listener it would end the process.
          console.error('local backend:', error);
          webSocket.terminate();
        }
      });
      webSocket.on('error', () => webSocket.terminate());
      webSocket.on('close', () => backend.realtime.close(line));
    });
  });
  return {
    /** The port that the server got; fails with one clear sentence when it is taken. */
    async listen(port: number): Promise<number> {
      await new Promise<void>((done, fail) => {
        server.once('error', (error: NodeJS.ErrnoException) => {
          const hint = `Port ${port} is in use. Choose another: PORT=8090 npm start`;
          fail(error.code === 'EADDRINUSE' ? new Error(hint) : error);
        });
        server.listen(port, '127.0.0.1', done);
      });
      return (server.address() as AddressInfo).port;
    },
    /** Whoever closes the database afterwards takes it from no answer that is still under way. */
    async close(): Promise<void> {
      const closed = new Promise((done) => server.close(done));
      for (const socket of sockets.clients) socket.terminate();
      server.closeAllConnections();
      await closed;
      await Promise.all(underWay);
    },
  };
}

/** A page of another site may point its own name at this machine: such a request has its name. */
function isOwn(request: IncomingMessage): boolean {
  return ownHosts.test(request.headers.host ?? '');
}

function isSameOrigin({ headers }: IncomingMessage): boolean {
  return headers.origin === undefined || headers.origin === `http://${headers.host}`;
}

/**
 * One request begins in each round of the event loop. A round takes in only one new connection: if it
 * answered everybody first, whoever comes in a busy moment would wait for many times that long.
 */
const turn = createTurns();

async function answer(
  backend: Backend,
  pages: PageHandler,
  incoming: IncomingMessage,
  outgoing: ServerResponse,
): Promise<void> {
  if (!isOwn(incoming)) return void outgoing.writeHead(421).end();
  const { method = 'GET', headers } = incoming;
  // Whoever does not say how much they send could fill the memory.
  if (headers['transfer-encoding']) return void outgoing.writeHead(411).end();
  if (Number(headers['content-length'] ?? 0) > maxBodyBytes)
    return void outgoing.writeHead(413).end();
  const hasBody = method !== 'GET' && method !== 'HEAD';
  const request = new Request(`http://${headers.host}${incoming.url}`, {
    method,
    headers: Object.entries(headers).map(([name, value]) => [name, String(value)]),
    ...(hasBody ? { body: Readable.toWeb(incoming) as ReadableStream, duplex: 'half' } : {}),
  } as RequestInit);
  await turn();
  const response = (await backend.handle(request)) ?? pages(request, incoming, outgoing);
  if (!response) return;
  // What was refused unread is let through and dropped, or the sender would never get to the reply.
  if (!incoming.complete) incoming.removeAllListeners('data').resume();
  const reply = Object.fromEntries(response.headers);
  if (reply['content-type'] === 'application/json') {
    // In one piece: a stream costs more than most calls.
    const bytes = Buffer.from(await response.arrayBuffer());
    outgoing.writeHead(response.status, { ...reply, 'content-length': bytes.length }).end(bytes);
    return;
  }
  outgoing.writeHead(response.status, reply);
  if (response.body) {
    // A player that seeks drops its earlier request: that is no fault.
    await pipeline(Readable.fromWeb(response.body as never), outgoing).catch(() => {});
  } else outgoing.end();
}
