import { accessSync, constants, existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { openBackend } from './backend.ts';
import { openClient } from './core/clientFiles.ts';
import { openFolder } from './core/files.ts';
import { createHttpServer } from './core/httpServer.ts';
import { demoWorld, openDemoCopy } from './seed/demo.ts';

interface ServerOptions {
  /** 0 takes any free port. */
  port: number;
  /** A fresh copy of the demo world that is gone with the process. */
  memory?: boolean;
  /** Where everything is kept; filled with the demo world when it is new. */
  dataDir?: string;
  /** What answers everything that is no call of the backend; by default the built client. */
  openPages?: Parameters<typeof createHttpServer>[1];
}

const builtClient = fileURLToPath(new URL('../dist/local', import.meta.url));

async function openFolderBackend(dataDir: string) {
  const database = join(dataDir, 'quillorant.sqlite');
  const media = join(dataDir, 'media');
  mkdirSync(media, { recursive: true, mode: 0o700 });
  accessSync(dataDir, constants.W_OK);
  const files = openFolder(media);
  if (!existsSync(database)) {
    const demo = await demoWorld();
    for (const [digest, bytes] of demo.files) files.write(digest, bytes);
    // Renamed when complete, so that an interrupted first start begins afresh.
    writeFileSync(`${database}.part`, demo.database, { mode: 0o600 });
    renameSync(`${database}.part`, database);
  }
  return openBackend({ database, files });
}

/** Backend and client at one address of this machine. */
export async function startServer({
  port,
  memory,
  dataDir = '.data',
  openPages = () => openClient(builtClient),
}: ServerOptions) {
  const backend = memory ? await openDemoCopy() : await openFolderBackend(dataDir);
  const server = await createHttpServer(backend, openPages);
  const url = `http://127.0.0.1:${await server.listen(port)}`;
  const timer = setInterval(() => {
    try {
      backend.runTasks();
    } catch (error) {
      // The next turn tries again; the server goes on.
      console.error('local backend:', error);
    }
  }, 30_000);
  return {
    url,
    backend,
    async close() {
      clearInterval(timer);
      await server.close();
      backend.close();
    },
  };
}
