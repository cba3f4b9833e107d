export const LoggingScope = { ROUTINE: 'ROUTINE', TIMER: 'TIMER', TASK: 'TASK', LIBRARY: 'LIBRARY' } as const;
export type LoggingScope = (typeof LoggingScope)[keyof typeof LoggingScope];

let selectedScopes: readonly LoggingScope[] = [LoggingScope.ROUTINE];

/**
 * Selects what is logged when schedules are converted to command texts. Developers can compare these texts with those
 * on a device.
 */
export const setLoggingScope = (scopes: readonly LoggingScope[]): void => {
  selectedScopes = scopes;
};

export function logConversion(
  scope: LoggingScope,
  result: unknown,
  expected?: unknown,
  taskCase?: string,
  ...more: unknown[]
): void {
  if (!selectedScopes.includes(scope)) return;
  console.log('\n\n');
  console.log(`------${scope}/start------`);
  console.log(`TASK CASE: ${taskCase ?? ''}`);
  console.log('LIBRARY_RESULT==>', result);
  console.log('EXPECTED==>', expected);
  if (more.length > 0) console.log(...more);
  console.log(`------${scope}/end------`);
  console.log('\n\n');
}
