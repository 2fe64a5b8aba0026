import { type Transferable, Worker } from 'node:worker_threads';

interface Work {
  data: unknown;
  /** What is handed over instead of copied. */
  transferList?: Transferable[];
  /** On a busy machine too, it takes no longer. */
  patienceMs: number;
}

/** Runs a script that answers with one message: what takes long there holds up nobody here. */
export function inThread<T>(script: URL, { data, transferList, patienceMs }: Work): Promise<T> {
  const worker = new Worker(script, {
    workerData: data,
    transferList,
    resourceLimits: { maxOldGenerationSizeMb: 512 },
  });
  const timer = setTimeout(() => void worker.terminate(), patienceMs);
  return new Promise<T>((resolve, reject) => {
    worker.once('message', resolve);
    worker.once('error', reject);
    worker.once('exit', () => reject(new Error('no answer from a thread')));
  }).finally(() => clearTimeout(timer));
}
