/**
 * Pairs the error codes of a failed OAuth authorization request with English descriptions, which
 * are looked up by the code itself.
 */
export const OAuthErrorResponse = {
  INVALID_REQUEST: 'invalid_request',
  UNAUTHORIZED_CLIENT: 'unauthorized_client',
  ACCESS_DENIED: 'access_denied',
  UNSUPPORTED_RESPONSE_TYPE: 'unsupported_response_type',
  INVALID_SCOPE: 'invalid_scope',
  SERVER_ERROR: 'server_error',
  TEMPORARILY_UNAVAILABLE: 'temporarily_unavailable',
} as const;
type OAuthErrorResponse = (typeof OAuthErrorResponse)[keyof typeof OAuthErrorResponse];

/**
 * The record needs a key for each value of the type, so a code added above without a description
 * here does not compile.
 */
export const OAuthErrorDescriptions: Readonly<Record<OAuthErrorResponse, string>> = {
  invalid_request: 'Missing or invalid parameter, malformed request.',
  unauthorized_client: 'Client not authorized for this method.',
  access_denied: 'Request denied by resource owner or server.',
  unsupported_response_type: 'Response type not supported.',
  invalid_scope: 'Scope is invalid, unknown, or malformed.',
  server_error: 'Unexpected server error.',
  temporarily_unavailable: 'Server temporarily unavailable.',
};
