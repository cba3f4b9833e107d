interface LinkingUrl {
  baseUrl: string;
  queries?: Record<string, string | number | boolean>;
}

/** Adds `queries` to `baseUrl`, which may already have a query string. */
export function buildAlexaLinkingUrl({ baseUrl, queries = {} }: LinkingUrl): string {
  const [address = '', ...fragment] = baseUrl.split('#');
  const query = new URLSearchParams(Object.entries(queries).map(([name, value]) => [name, String(value)]));
  return [`${address}${address.includes('?') ? '&' : '?'}${query}`, ...fragment].join('#');
}
