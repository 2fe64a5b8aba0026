// The server of a load measurement, in a process of its own: what the clients do must not count.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import type { Procedure } from '#local/core/procedure.ts';
import { checkWords } from '#local/domain/findable.ts';
import { demoWorld } from '#local/seed/demo.ts';
import { startServer } from '#local/server.ts';
import { addCrowd, type Visitor } from './crowd.ts';

export interface Opened {
  url: string;
  visitors: Visitor[];
}

/** In milliseconds; calls in those of the processor, since the machine may be busy. */
export interface ServerFigures {
  /**
   * Of the whole process with all its threads, between begin and end.
   */
  cpu: number;
  longestBlock: number;
  /** In megabytes, at most. */
  memory: number;
  calls: Record<string, { count: number; total: number; longest: number }>;
}

/**
 * Filled by the wrappers of `watch` and sent with the figures at the end.
 */
const calls: ServerFigures['calls'] = {};

/**
 * Puts a measuring wrapper in the place of each procedure, under the same name, so the map does
 * not grow while it is walked through.
 */
function watch(procedures: Map<string, Procedure>): void {
  for (const [name, procedure] of procedures) {
    const call = { count: 0, total: 0, longest: 0 };
    procedures.set(name, {
      ...procedure,
      run(...given) {
        // Counts this thread only, in microseconds. `finally` also records calls that throw; a
        // promise that `run` may return is not waited for.
        const start = process.threadCpuUsage();
        try {
          return procedure.run(...given);
        } finally {
          const { user, system } = process.threadCpuUsage(start);
          const time = (user + system) / 1000;
          call.count += 1;
          call.total += time;
          call.longest = Math.max(call.longest, time);
          // Entered with the first call, so a procedure without calls is missing and no average is
          // divided by zero.
          calls[name] = call;
        }
      },
    });
  }
}

const dataDir = mkdtempSync(join(tmpdir(), 'quillorant-load-'));
// The removal is synchronous because nothing asynchronous is finished after `exit`.
process.on('exit', () => rmSync(dataDir, { recursive: true, force: true }));
// Has to be in place before the server starts in this directory.
writeFileSync(join(dataDir, 'quillorant.sqlite'), (await demoWorld()).database);
const openPages = () => () => new Response(null, { status: 404 });
/**
 * Port 0 lets the system choose a free one; the clients learn it from `url`.
 */
const { url, backend } = await startServer({ port: 0, dataDir, openPages });
const visitors = addCrowd(backend, Number(process.argv[2]));
backend.command(({ db }) => checkWords(db));
watch(backend.procedures as Map<string, Procedure>);
watch(backend.functions as Map<string, Procedure>);

const delay = monitorEventLoopDelay({ resolution: 1 });
let before = process.cpuUsage();
process.on('message', (message) => {
  if (message === 'begin') {
    // Only blocks from here on count, not those of filling the world.
    delay.reset();
    delay.enable();
    before = process.cpuUsage();
    return;
  }
  const { user, system } = process.cpuUsage(before);
  // The highest value since the process started, filling included; kilobytes become megabytes.
  const memory = process.resourceUsage().maxRSS / 1024;
  // Microseconds and nanoseconds both become milliseconds.
  const figures = { cpu: (user + system) / 1000, longestBlock: delay.max / 1e6, memory, calls };
  process.send!(figures satisfies ServerFigures, () => process.exit());
});
// Comes last, when the listener for `begin` is already there.
process.send!({ url, visitors } satisfies Opened);
