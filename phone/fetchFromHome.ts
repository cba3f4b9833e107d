/** Sends a request to the simulated home and returns its JSON. Throws if there is no successful response. */
export async function fetchFromHome<T>(
  home: string,
  path: string,
  body?: object,
  timeout = 5000,
): Promise<T> {
  const answer = await fetch(new URL(path, home), {
    method: body ? 'POST' : 'GET',
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(timeout),
  });
  if (!answer.ok) throw new Error(`The simulated home answered ${path} with status ${answer.status}`);
  return (await answer.json()) as T;
}
