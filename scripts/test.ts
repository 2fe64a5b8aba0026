import { spawn } from 'node:child_process';

interface Step {
  name: string;
  command: string[];
}

const checks: Step[] = [
  { name: 'format', command: ['biome', 'format'] },
  { name: 'lint', command: ['oxlint', '--type-aware', '--deny-warnings'] },
  { name: 'types', command: ['tsc', '-p', '.'] },
  { name: 'classes', command: ['node', 'scripts/check-classes.ts'] },
  { name: 'unreached code', command: ['knip', '--production', '--cache', '--no-progress'] },
  { name: 'hosted build', command: ['vite', 'build', '--logLevel', 'warn'] },
  { name: 'local build', command: ['vite', 'build', '--mode', 'loopback', '--logLevel', 'warn'] },
];
const tests: Step[] = [
  { name: 'unit and component tests', command: ['vitest', 'run'] },
  { name: 'browser journeys', command: ['playwright', 'test'] },
];

const counts = { passed: 0, failed: 0, skipped: 0 };

/** Output is shown only when a step fails, so that the reason is the last thing on the screen. */
async function run({ name, command }: Step): Promise<boolean> {
  const started = performance.now();
  const child = spawn(command[0]!, command.slice(1), { stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => (output += text));
  }
  const code = await new Promise<number | null>((done) => {
    child.on('error', (error) => {
      output += error.message;
      done(1);
    });
    child.on('close', done);
  });
  const summary = /^Tests: (\d+) passed, (\d+) failed, (\d+) skipped$/m.exec(output);
  if (summary) {
    counts.passed += Number(summary[1]);
    counts.failed += Number(summary[2]);
    counts.skipped += Number(summary[3]);
  }
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
  if (code !== 0) console.log(output);
  return code === 0;
}

const only = process.argv[2] === '--checks';
const results = await Promise.all(checks.map(run));
if (!only) for (const step of tests) results.push(await run(step));
if (!only) {
  console.log(`\n${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
}
process.exit(results.every(Boolean) ? 0 : 1);
