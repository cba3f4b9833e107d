/** What the mocked API resolves to if the cloud has refused a request. The user has already been notified. */
export const REFUSED = undefined;

/** The title of the alert after an unexpected failure. */
export const GENERAL_ERROR = 'Houston, we got a problem';
