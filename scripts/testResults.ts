import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import type { Reporter, TestCase, TestModule, TestSuite } from 'vitest/node';

/** The environment variable with the path of the results file. */
export const RESULTS_FILE = 'TEST_NOTES_FILE';

const addLine = (word: string, file = '') => appendFileSync(process.env[RESULTS_FILE]!, `${word} ${file}\n`);

/** A Vitest reporter that writes each result to the results file immediately, so that an interrupted run loses none. */
export default class ResultsReporter implements Reporter {
  onTestModuleStart({ relativeModuleId }: TestModule): void {
    addLine('started', relativeModuleId);
  }

  onTestCaseResult(test: TestCase): void {
    const { state } = test.result();
    if (state === 'passed' || state === 'failed') addLine(state);
  }

  onTestSuiteResult(suite: TestSuite): void {
    if (suite.errors().length > 0) addLine('failed');
  }

  onTestModuleEnd(module: TestModule): void {
    addLine('ended', module.relativeModuleId);
    // The test file couldn't be loaded, or code outside its tests has failed.
    if (module.errors().length > 0) addLine('failed');
  }
}

export interface TestResults {
  passed: number;
  failed: number;
  /** Files whose tests have started, but not ended. */
  unfinished: string[];
}

export function readTestResults(file: string): TestResults {
  const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
  const filesOf = (word: string) =>
    lines.filter((line) => line.startsWith(`${word} `)).map((line) => line.slice(word.length + 1));
  const ended = filesOf('ended');
  return {
    passed: filesOf('passed').length,
    failed: filesOf('failed').length,
    unfinished: filesOf('started').filter((module) => !ended.includes(module)),
  };
}
