import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { localPublishableKey } from './core/project.ts';
import type { Hint } from './core/realtime.ts';
import { findParts } from './core/scan.ts';
import { underAnOpenPage } from './openPage.ts';
import { demoWorld, openDemoCopy } from './seed/demo.ts';

// Filled, and the procedures loaded, before the clock of a test runs: on a busy machine it takes seconds.
await demoWorld();
findParts();

/**
 * For tests of procedures: the real client library calls the backend without a port.
 * `clientFor('giulia')` is signed in as her, `clientFor()` as nobody. `stored` holds the media files.
 */
export async function openTestBackend(databasePath?: string) {
  const backend = await openDemoCopy(databasePath);
  const hints: Hint[] = [];
  backend.onHint((hint) => hints.push(hint));
  const handle = underAnOpenPage(
    backend,
    async (input, init) =>
      (await backend.handle(new Request(input, init))) ?? new Response('', { status: 404 }),
  );

  async function clientFor(name?: string): Promise<SupabaseClient> {
    const client = createClient('http://127.0.0.1', localPublishableKey, {
      auth: { persistSession: false, autoRefreshToken: false, flowType: 'pkce' },
      global: { fetch: handle },
    });
    if (name) {
      const account = backend.auth.byEmail(`${name}@example.com`);
      if (!account) throw new Error(`nobody called ${name} in the demo world`);
      await client.auth.setSession(backend.auth.startSession(account));
    }
    return client;
  }

  return { ...backend, fetch: handle, clientFor, hints };
}
