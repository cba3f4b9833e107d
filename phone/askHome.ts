/** Asks the simulated home; fails when it does not answer. */
export async function askHome<T>(home: string, path: string, body?: object, timeout = 5000): Promise<T> {
  const answer = await fetch(new URL(path, home), {
    method: body ? 'POST' : 'GET',
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(timeout),
  });
  if (!answer.ok) throw new Error(`The home answers ${answer.status} at ${path}`);
  return (await answer.json()) as T;
}
