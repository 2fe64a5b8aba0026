import type { Reporter, Suite } from '@playwright/test/reporter';

/** Ends a run with the same plain line as the unit tests, for `npm test` to add up. */
export default class PlainSummary implements Reporter {
  #suite: Suite | undefined;

  onBegin(_config: unknown, suite: Suite): void {
    this.#suite = suite;
  }

  onEnd(): void {
    const outcomes = this.#suite?.allTests().map((test) => test.outcome()) ?? [];
    const count = (outcome: string) => outcomes.filter((one) => one === outcome).length;
    const [passed, skipped] = [count('expected'), count('skipped')];
    const failed = outcomes.length - passed - skipped;
    console.log(`\nTests: ${passed} passed, ${failed} failed, ${skipped} skipped`);
  }
}
