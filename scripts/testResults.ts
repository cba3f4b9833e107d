import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import type { Reporter, TestCase, TestModule, TestSuite } from 'vitest/node';

/** The environment variable with the path of the results file. */
export const RESULTS_FILE = 'TEST_NOTES_FILE';

const addLine = (word: string, detail = '') =>
  appendFileSync(process.env[RESULTS_FILE]!, `${word} ${detail}\n`);

/** A Vitest reporter that writes each result to the results file immediately, so that an interrupted run loses none. */
export default class ResultsReporter implements Reporter {
  onTestModuleStart({ relativeModuleId }: TestModule): void {
    addLine('started', relativeModuleId);
  }

  onTestCaseResult(test: TestCase): void {
    const { state, errors } = test.result();
    if (state === 'passed') addLine(state);
    if (state === 'failed') addFailure(test.module, test.fullName, errors);
  }

  onTestSuiteResult(suite: TestSuite): void {
    if (suite.errors().length > 0) addFailure(suite.module, suite.fullName, suite.errors());
  }

  onTestModuleEnd(module: TestModule): void {
    addLine('ended', module.relativeModuleId);
    // The test file couldn't be loaded, or code outside its tests has failed.
    if (module.errors().length > 0) addFailure(module, 'the file itself', module.errors());
  }
}

function addFailure(module: TestModule, name: string, errors: readonly { message: string }[] = []) {
  const reason = errors[0]?.message.split('\n')[0];
  addLine('failed', `${module.relativeModuleId} > ${name}: ${reason}`);
}

export interface TestResults {
  passed: number;
  /** The name of each failed test, with its file and the first line of its error. */
  failures: string[];
  /** Files whose tests have started, but not ended. */
  unfinished: string[];
}

export function readTestResults(file: string): TestResults {
  const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
  const detailsOf = (word: string) =>
    lines.filter((line) => line.startsWith(`${word} `)).map((line) => line.slice(word.length + 1));
  const ended = detailsOf('ended');
  return {
    passed: detailsOf('passed').length,
    failures: detailsOf('failed'),
    unfinished: detailsOf('started').filter((module) => !ended.includes(module)),
  };
}
