// Plain JavaScript on purpose: it must run on whatever Node the machine has, before anything is
// installed. It installs the packages when needed and hands over to the Node that they bring.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const [task, ...rest] = process.argv.slice(2);
const windows = process.platform === 'win32';

const lock = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
const mark = join(root, 'node_modules/.installed');
if (!existsSync(mark) || readFileSync(mark, 'utf8') !== lock) {
  console.log('Installing packages…');
  const args = ['ci', '--no-audit', '--no-fund', '--loglevel=error'];
  const install = spawnSync('npm', args, { cwd: root, stdio: 'inherit', shell: windows });
  if (install.status !== 0) {
    console.error('The packages could not be installed. Check the network and try again.');
    process.exit(1);
  }
  writeFileSync(mark, lock);
}

const bin = join(root, 'node_modules/.bin');
const script = join(root, 'scripts', `${task}.ts`);
const child = spawn(join(bin, windows ? 'node.cmd' : 'node'), [script, ...rest], {
  cwd: root,
  stdio: 'inherit',
  shell: windows,
  env: { ...process.env, PATH: `${bin}${delimiter}${process.env.PATH}` },
});
// Whoever ends npm means the server behind it.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
child.on('exit', (code) => process.exit(code ?? 1));
