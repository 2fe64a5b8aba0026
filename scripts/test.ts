/*
 * Runs the checks side by side and, if all of them pass, the test steps one after another, then
 * exits with 0 or 1 for the whole. Each step is a child process read line by line: a long one is
 * echoed as it goes, a short one is kept back and printed only on failure. Result lines found on
 * the way are added up in shared counts, which are printed after the tests. With --checks the
 * tests are left out.
 */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { createInterface } from 'node:readline';

interface Step {
  name: string;
  command: string[];
  env?: Record<string, string>;
  /** Takes minutes, and says what fails when it happens. Any other is heard only if it fails. */
  isLong?: boolean;
}

/** Made up, but as long as a project's own: the build with them is the one that people get. */
function hostedSettings(): Record<string, string> {
  // Used in the address and in the claims of both keys, so that they agree.
  const ref = 'abcdefghijklmnopqrst';
  const base64 = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');
  const digest = (text: string) => createHash('sha256').update(text);
  // Has the three parts of a JWT, but the last is a plain digest of the name: 43 characters, as
  // long as an HS256 signature without being one. The same name gives the same key at every run.
  const key = (name: string) => {
    const claims = { iss: 'supabase', ref, role: 'anon', iat: 1764547200, exp: 2080123200 };
    const signature = digest(name).digest('base64url');
    return [base64({ alg: 'HS256', typ: 'JWT' }), base64(claims), signature].join('.');
  };
  // A SHA-256 digest has 64 hex digits, so slice(32) leaves the last 32 for the client id.
  return {
    SUPABASE_URL: `https://${ref}.backend.test`,
    SUPABASE_PROJECT_REF: ref,
    SUPABASE_PROJECT_DOMAIN: 'backend.test',
    SUPABASE_PUBLISHABLE_KEY: key('page'),
    SUPABASE_ERASURE_GATEWAY_ANON_KEY: key('erasure'),
    REVERSE_GEOCODING_URL: 'https://places.quillorant.test/functions/v1/geocoding',
    CNEL_API_ORIGIN: 'https://open-data.labour-council.test',
    SPOTIFY_CLIENT_ID: digest('music').digest('hex').slice(32),
    SPOTIFY_ACCOUNTS_ORIGIN: 'https://accounts.music-service.test',
    SPOTIFY_IMAGE_ORIGIN: 'https://images.music-service.test',
    SPOTIFY_PLAYER_ORIGIN: 'https://player.music-service.test',
    SPOTIFY_ACTIVITY_VERSION: '2026-12-01.1',
    PUBLIC_WEB_ORIGIN: 'https://www.quillorant.test',
    NATIVE_LOCAL_ORIGIN: 'capacitor://localhost',
    INITIALS_AVATAR_HOST: 'initials.avatars.test',
    QUILLORANT_CHANNEL: 'SupabaseProduction',
    MIGRATION_SHA256: digest('migration').digest('hex'),
  };
}

/**
 * These start at the same moment, so no step may rely on what another one writes.
 */
const checks: Step[] = [
  { name: 'format', command: ['biome', 'format'] },
  { name: 'lint', command: ['oxlint', '--type-aware', '--deny-warnings'] },
  { name: 'types', command: ['tsc', '-p', '.'] },
  { name: 'classes', command: ['node', 'scripts/check-classes.ts'] },
  { name: 'unreached code', command: ['knip', '--production', '--cache', '--no-progress'] },
  {
    name: 'hosted build',
    // Not where a release takes its files from: nobody could sign in to this project.
    command: ['vite', 'build', '--logLevel', 'warn', '--outDir', 'dist/checked'],
    env: hostedSettings(),
  },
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

/**
 * Resolves to false on failure and does not reject, which lets the callers wait for every step and
 * simply combine the answers.
 */
async function run({ name, command, env, isLong }: Step): Promise<boolean> {
  const started = performance.now();
  // The step's own variables come last and win over inherited ones. With no standard input, a
  // command cannot sit waiting for an answer.
  const child = spawn(command[0]!, command.slice(1), {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const output: string[] = [];
  for (const input of [child.stdout, child.stderr]) {
    createInterface({ input }).on('line', (line) => {
      // The whole line has to match: “Tests: 12 passed, 1 failed, 0 skipped” adds 12, 1 and 0.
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
  // A command that cannot be started gives an error event, counted as code 1. The close event
  // comes only after the child's streams have ended, which exit does not promise. A child killed
  // by a signal closes with null, and that counts as failed too.
  const code = await new Promise<number | null>((done) => {
    child.on('error', (error) => {
      output.push(error.message);
      done(1);
    });
    child.on('close', done);
  });
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
  // For a long step this holds at most the error of a failed start, since its lines were already
  // printed.
  if (code !== 0) console.log(output.join('\n'));
  return code === 0;
}

const only = process.argv[2] === '--checks';
let isGreen = (await Promise.all(checks.map(run))).every(Boolean);
if (!only && !isGreen) console.log('\nNo test was started: mend what failed first.');
if (!only && isGreen) {
  // The step stands before &&, so the second one still runs after the first has failed. The other
  // way round it would be skipped.
  for (const step of tests) isGreen = (await run(step)) && isGreen;
  console.log(`\n${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
}
process.exit(isGreen ? 0 : 1);
