import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { ensureBrowser } from './browser'
import { buildBrowserApp } from './builds'
import { describeFailure, quoted, run } from './run'

/** Steps that run side by side. Each counts as one check, a test run as its tests. */
export class Steps {
  #passed = 0
  #failed = 0

  /** Answers whether the step passed. What it gives as text is printed. */
  async step(name: string, work: () => Promise<unknown>): Promise<boolean> {
    const passed = await this.#report(name, work)
    if (passed) this.#passed++
    else this.#failed++
    return passed
  }

  async checks(): Promise<void> {
    await Promise.all([
      ...['phone', 'browser', 'node'].map((platform) =>
        this.step(`types (${platform})`, () => run(`tsc -p tsconfig.${platform}.json`)),
      ),
      this.step('lint and format', async () => void (await run('biome ci --error-on-warnings'))),
    ])
  }

  async unitTests(filters: string[] = []): Promise<void> {
    await this.#vitest('unit', filters)
  }

  /** Without a build or a browser, the step that should have provided it has failed the run. */
  async flows(filters: string[] = []): Promise<void> {
    const ready = await Promise.all([this.step('browser build', buildBrowserApp), this.step('browser', ensureBrowser)])
    if (ready.every(Boolean)) await this.#vitest('flows', filters)
  }

  finish(): void {
    console.log(`\n${this.#passed} passed, ${this.#failed} failed`)
    process.exitCode = this.#failed === 0 ? 0 : 1
  }

  async #vitest(project: string, filters: string[]): Promise<void> {
    const file = `dist/${project}-report.json`
    mkdirSync('dist', { recursive: true })
    rmSync(file, { force: true })
    const options = `--project ${project} --reporter default --reporter json --outputFile.json ${file}`
    const passed = await this.#report(project, () => run(`vitest run ${options} ${filters.map(quoted).join(' ')}`))
    const report = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
    this.#passed += report.numPassedTests ?? 0
    // A run can fail without a failed test: a file that doesn't load, an error outside any test.
    this.#failed += Math.max(report.numFailedTests ?? 0, passed ? 0 : 1)
  }

  async #report(name: string, work: () => Promise<unknown>): Promise<boolean> {
    const start = performance.now()
    const end = await work().then(
      (output) => ({ passed: true, output }),
      (error: unknown) => ({ passed: false, output: describeFailure(error) }),
    )
    console.log(`${end.passed ? '✓' : '✗'} ${name} (${((performance.now() - start) / 1000).toFixed(1)} s)`)
    if (end.output) console.log(end.output)
    return end.passed
  }
}
