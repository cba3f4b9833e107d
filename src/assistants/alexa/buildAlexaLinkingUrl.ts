interface LinkingUrl {
  baseUrl: string;
  queries?: Record<string, string | number | boolean>;
}

/** An address with the answer in its query, beside the one that it may have already. */
export function buildAlexaLinkingUrl({ baseUrl, queries = {} }: LinkingUrl): string {
  const [address = '', ...fragment] = baseUrl.split('#');
  const query = new URLSearchParams(Object.entries(queries).map(([name, value]) => [name, String(value)]));
  return [`${address}${address.includes('?') ? '&' : '?'}${query}`, ...fragment].join('#');
}
