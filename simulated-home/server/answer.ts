/** `json` is sent as JSON; `content` as it is, with its type. */
export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  json?: unknown;
  content?: string | Uint8Array;
  type?: string;
}
