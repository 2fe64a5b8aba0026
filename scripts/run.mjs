// Plain JavaScript on purpose: it must run on whatever Node the machine has, before anything is
// installed. It installs the packages when needed and hands over to the Node that they bring.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const [task, ...rest] = process.argv.slice(2);
const windows = process.platform === 'win32';

function stopWith(sentence) {
  console.error(sentence);
  process.exit(1);
}

// Packages, build and demo world take minutes: nobody should learn only then that the port is taken.
if (task === 'start' || task === 'dev') {
  const { PORT: port = '8080' } = process.env;
  const isPort = /^\d{1,5}$/.test(port) && Number(port) < 65536;
  if (!isPort) stopWith(`PORT must be a number below 65536, not "${port}".`);
  await new Promise((done) => {
    const probe = createServer();
    probe.once('error', ({ code }) => {
      const why = code === 'EADDRINUSE' ? 'is in use' : 'may not be used';
      stopWith(`Port ${port} ${why}. Choose another: PORT=8090 npm run ${task}`);
    });
    probe.listen(Number(port), '127.0.0.1', () => probe.close(done));
  });
}

const lock = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
const mark = join(root, 'node_modules/.installed');
if (!existsSync(mark) || readFileSync(mark, 'utf8') !== lock) {
  console.log('Installing packages…');
  const args = ['ci', '--no-audit', '--no-fund', '--loglevel=error'];
  const install = spawnSync('npm', args, { cwd: root, stdio: 'inherit', shell: windows });
  if (install.status !== 0) {
    stopWith('The packages could not be installed. Check the network and try again.');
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
