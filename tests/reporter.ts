/*
 * Counts tests as they are collected and finished for a periodic progress line, then prints totals
 * at the end. The totals are counted afresh from the finished modules.
 */
import type { Reporter, TestCase, TestModule } from 'vitest/node';
import { createProgress } from './progress.ts';

/** Says how far a run is, and ends it with one plain line that any runner can read. */
export default class PlainSummary implements Reporter {
  #collected = 0;
  /**
   * The function is read at each tick, so the total grows while modules are still being collected.
   */
  #progress = createProgress(() => this.#collected);

  onTestModuleCollected(module: TestModule): void {
    this.#collected += [...module.children.allTests()].length;
  }

  onTestCaseResult(test: TestCase): void {
    this.#progress.add(test.result().state === 'failed');
  }

  onTestRunEnd(modules: readonly TestModule[]): void {
    this.#progress.end();
    const counts = { passed: 0, failed: 0, skipped: 0 };
    for (const module of modules) {
      for (const test of module.children.allTests()) {
        const { state } = test.result();
        // `counts` has no key for `pending`; adding to it would make a NaN entry.
        if (state !== 'pending') counts[state] += 1;
      }
    }
    console.log(
      `\nTests: ${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`,
    );
  }
}
