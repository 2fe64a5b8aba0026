import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

interface Step {
  name: string;
  command: string[];
  /** Takes minutes, and says what fails when it happens. Any other is heard only if it fails. */
  isLong?: boolean;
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
  {
    name: 'unit and component tests',
    command: ['vitest', 'run', '--reporter=minimal', '--reporter=./tests/reporter.ts'],
    isLong: true,
  },
  {
    name: 'browser journeys',
    command: ['playwright', 'test', '--reporter=./e2e/harness/summary.ts'],
    isLong: true,
  },
];

const counts = { passed: 0, failed: 0, skipped: 0 };

async function run({ name, command, isLong }: Step): Promise<boolean> {
  const started = performance.now();
  const child = spawn(command[0]!, command.slice(1), { stdio: ['ignore', 'pipe', 'pipe'] });
  const output: string[] = [];
  for (const input of [child.stdout, child.stderr]) {
    createInterface({ input }).on('line', (line) => {
      const summary = /^Tests: (\d+) passed, (\d+) failed, (\d+) skipped$/.exec(line);
      if (summary) {
        counts.passed += Number(summary[1]);
        counts.failed += Number(summary[2]);
        counts.skipped += Number(summary[3]);
      }
      if (isLong) console.log(line);
      else output.push(line);
    });
  }
  const code = await new Promise<number | null>((done) => {
    child.on('error', (error) => {
      output.push(error.message);
      done(1);
    });
    child.on('close', done);
  });
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
  if (code !== 0) console.log(output.join('\n'));
  return code === 0;
}

const only = process.argv[2] === '--checks';
let isGreen = (await Promise.all(checks.map(run))).every(Boolean);
if (!only && !isGreen) console.log('\nNo test was started: mend what failed first.');
if (!only && isGreen) {
  for (const step of tests) isGreen = (await run(step)) && isGreen;
  console.log(`\n${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
}
process.exit(isGreen ? 0 : 1);
