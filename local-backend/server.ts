import { accessSync, constants, existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { openBackend } from './backend.ts';
import { openClient } from './core/clientFiles.ts';
import { openFolder } from './core/files.ts';
import { lockFolder } from './core/folderLock.ts';
import { createHttpServer } from './core/httpServer.ts';
import { sparing as asSparing } from './core/sparing.ts';
import { checkWords } from './domain/findable.ts';
import { openDemoCopy } from './seed/demo.ts';
import { sowMissing } from './seed/sow.ts';

interface ServerOptions {
  /** 0 takes any free port. */
  port: number;
  /** A fresh copy of the demo world that is gone with the process. */
  memory?: boolean;
  /** Where everything is kept; it gets the seeds that it has not had. */
  dataDir?: string;
  /** Browsers get as little as the hosted backend owes them. */
  sparing?: boolean;
  /** What answers everything that is no call of the backend; by default the built client. */
  openPages?: Parameters<typeof createHttpServer>[1];
}

const builtClient = fileURLToPath(new URL('../dist/local', import.meta.url));

async function openFolderBackend(dataDir: string) {
  const database = join(dataDir, 'quillorant.sqlite');
  const media = join(dataDir, 'media');
  mkdirSync(media, { recursive: true, mode: 0o700 });
  accessSync(dataDir, constants.W_OK);
  const unlock = lockFolder(dataDir);
  // Made here, since SQLite would let everybody on the machine read it.
  if (!existsSync(database)) writeFileSync(database, '', { mode: 0o600 });
  const backend = openBackend({ database, files: openFolder(media) });
  // A seed may need what its user has changed or erased since: that must not keep them out.
  await sowMissing(backend, (name, error) =>
    console.warn(`The demo data of ${name} were left out: ${String(error)}`),
  );
  await backend.prepareFiles();
  backend.command(({ db }) => checkWords(db));
  return {
    ...backend,
    close() {
      backend.close();
      unlock();
    },
  };
}

/** Backend and client at one address of this machine. */
export async function startServer({
  port,
  memory,
  dataDir = '.data',
  sparing = false,
  openPages = () => openClient(builtClient),
}: ServerOptions) {
  const backend = memory ? await openDemoCopy() : await openFolderBackend(dataDir);
  const listen = async () => {
    const server = await createHttpServer(sparing ? asSparing(backend) : backend, openPages);
    return { server, url: `http://127.0.0.1:${await server.listen(port)}` };
  };
  const { server, url } = await listen().catch((error: unknown) => {
    // Another try, with another port, finds the folder free.
    backend.close();
    throw error;
  });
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
