/** Where the open Alexa screen stands; each status has a view of its own. */
export const AlexaLinkingStatus = {
  AlreadyLinked: 'AlreadyLinked',
  LinkingRequired: 'LinkingRequired',
  /** The user is asked to confirm a linking started in this app. */
  LinkingPermission: 'LinkingPermission',
  /** The consent is given elsewhere and comes back as a link. */
  LinkingInProgress: 'LinkingInProgress',
  LinkingSuccess: 'LinkingSuccess',
  LinkingError: 'LinkingError',
  UnlinkConfirmation: 'UnlinkConfirmation',
  UnlinkSuccess: 'UnlinkSuccess',
  UnlinkError: 'UnlinkError',
  /** The Alexa app asks for authorisation. */
  LinkingRequestedFromAlexaApp: 'LinkingRequestedFromAlexaApp',
  /** The Alexa app has its code; the user comes back from there. */
  LinkingInProgressInAlexaApp: 'LinkingInProgressInAlexaApp',
} as const;
export type AlexaLinkingStatus = (typeof AlexaLinkingStatus)[keyof typeof AlexaLinkingStatus];
