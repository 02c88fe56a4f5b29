import type { Reporter, Suite } from 'playwright/types/testReporter'

/** Closes the run with one plain line. */
export default class implements Reporter {
  private all?: Suite
  onBegin(_config: unknown, all: Suite) {
    this.all = all
  }
  async onExit() {
    const outcomes = this.all?.allTests().map((test) => test.outcome()) ?? []
    const count = (...wanted: typeof outcomes) => outcomes.filter((one) => wanted.includes(one)).length
    const skipped = count('skipped') ? `, ${count('skipped')} skipped` : ''
    console.log(`\n${count('expected', 'flaky')} passed, ${count('unexpected')} failed${skipped}`)
  }
}
