import type { Reporter, Suite, TestCase, TestError, TestResult } from '@playwright/test/reporter';
import { createProgress } from '../../tests/progress.ts';

function describe({ message, location, snippet }: TestError): void {
  const place = location && `${location.file}:${location.line}`;
  console.log([message, place, snippet, ''].filter((line) => line !== undefined).join('\n'));
}

/**
 * Says what fails while the others still run, and ends with the same plain line as the unit tests,
 * for `npm test` to add up.
 */
export default class PlainSummary implements Reporter {
  #suite: Suite | undefined;
  #progress = createProgress(() => this.#suite?.allTests().length ?? 0);

  onBegin(_config: unknown, suite: Suite): void {
    this.#suite = suite;
  }

  onTestEnd(test: TestCase, { errors }: TestResult): void {
    const isFailure = test.outcome() === 'unexpected';
    this.#progress.add(isFailure);
    if (isFailure) console.log(`\n✗ ${test.titlePath().filter(Boolean).join(' › ')}`);
    errors.forEach(describe);
  }

  /** Outside of any journey: the build of the client, or a worker that ended. */
  onError(error: TestError): void {
    describe(error);
  }

  onEnd(): void {
    this.#progress.end();
    const outcomes = this.#suite?.allTests().map((test) => test.outcome()) ?? [];
    const count = (outcome: string) => outcomes.filter((one) => one === outcome).length;
    const [passed, skipped] = [count('expected'), count('skipped')];
    const failed = outcomes.length - passed - skipped;
    console.log(`\nTests: ${passed} passed, ${failed} failed, ${skipped} skipped`);
  }
}
