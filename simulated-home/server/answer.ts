/** A response with either `json`, which is serialised, or `content`, which is sent unchanged with its `type`. */
export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  json?: unknown;
  content?: string | Uint8Array;
  type?: string;
}
