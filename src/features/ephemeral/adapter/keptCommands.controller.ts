import { type ErrorTest, isRefusedWrite } from '#core/data/refusals.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import type { Acting } from '#core/identity/actingScope.ts';

interface KeptCommandOptions {
  acting: Acting;
  assertCurrent(): void;
  /** The error for other content under a key whose command may have arrived. */
  changed(): Error;
  /** The error for a command that is still on its way; without it, it is sent a second time. */
  busy?(): Error;
}

/** One command for each key, which keeps its id until the backend has said yes or no. */
export function createKeptCommands({ acting, assertCurrent, changed, busy }: KeptCommandOptions) {
  const kept = new Map<string, { digest: string; command_id: string; isSending: boolean }>();

  async function run<Payload extends object, Reply>(
    key: string,
    payload: Payload,
    send: (command: Payload & Acting & { command_id: string }) => Promise<Reply>,
    isRefusal: ErrorTest = isRefusedWrite,
  ): Promise<Reply> {
    assertCurrent();
    const digest = JSON.stringify(payload);
    const entry = kept.get(key) ?? { digest, command_id: crypto.randomUUID(), isSending: false };
    if (entry.digest !== digest) throw changed();
    if (entry.isSending && busy) throw busy();
    kept.set(key, entry);
    entry.isSending = true;
    const release = () => kept.get(key) === entry && kept.delete(key);
    try {
      const reply = await send({ ...payload, command_id: entry.command_id, ...acting });
      assertCurrent();
      release();
      return reply;
    } catch (error) {
      if (isRefusal(error)) release();
      throw error;
    } finally {
      entry.isSending = false;
    }
  }

  const runSurely: typeof run = (...given) => sendSurely(() => run(...given));

  return Object.freeze({
    run,
    runSurely,
    has: (key: string) => kept.has(key),
    keys: (): ReadonlySet<string> => new Set(kept.keys()),
    count: () => kept.size,
    /** For a command whose outcome a later read has shown. */
    forget: (key: string) => void kept.delete(key),
    clear: () => kept.clear(),
  });
}
export type KeptCommands = ReturnType<typeof createKeptCommands>;
