import { spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';

it('says that the port is taken before it installs anything', async () => {
  const bareClone = mkdtempSync(join(tmpdir(), 'quillorant-'));
  cpSync(join(import.meta.dirname, 'run.mjs'), join(bareClone, 'scripts/run.mjs'));
  const other = createServer();
  await new Promise<void>((done) => other.listen(0, '127.0.0.1', done));
  const { port } = other.address() as { port: number };

  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    [join(bareClone, 'scripts/run.mjs'), 'start'],
    { env: { ...process.env, PORT: String(port) }, encoding: 'utf8' },
  );
  other.close();
  rmSync(bareClone, { recursive: true });

  expect(stderr).toContain(`Port ${port} is in use. Choose another`);
  expect(stdout).toBe('');
  expect(status).toBe(1);
});
