/*
 * Playwright hands over the suite when the run begins; after the run, its outcomes are counted,
 * and each distinct annotation text is printed once above the totals.
 */
import type { Reporter, Suite } from 'playwright/types/testReporter'

/** Closes the run with what was left out, and one plain line. */
export default class implements Reporter {
  private all?: Suite
  onBegin(_config: unknown, all: Suite) {
    this.all = all
  }
  async onExit() {
    const tests = this.all?.allTests() ?? []
    const outcomes = tests.map((test) => test.outcome())
    // A test that failed first and passed on a retry is flaky, and counts as passed.
    const count = (...wanted: typeof outcomes) => outcomes.filter((one) => wanted.includes(one)).length
    const skipped = count('skipped') ? `, ${count('skipped')} skipped` : ''
    const reasons = tests.flatMap(({ annotations }) => annotations.flatMap(({ description }) => description ?? []))
    for (const reason of new Set(reasons)) console.log(`\n${reason}`)
    console.log(`\n${count('expected', 'flaky')} passed, ${count('unexpected')} failed${skipped}`)
  }
}
