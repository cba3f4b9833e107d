export const AlexaLinkingStatus = {
  AlreadyLinked: 'AlreadyLinked',
  LinkingRequired: 'LinkingRequired',
  /** The user has started the linking in this app, and is asked to confirm it. */
  LinkingPermission: 'LinkingPermission',
  /** The user gives consent on another page, which then returns to the app with a link. */
  LinkingInProgress: 'LinkingInProgress',
  LinkingSuccess: 'LinkingSuccess',
  LinkingError: 'LinkingError',
  UnlinkConfirmation: 'UnlinkConfirmation',
  UnlinkSuccess: 'UnlinkSuccess',
  UnlinkError: 'UnlinkError',
  /** The Alexa app asks for authorisation. */
  LinkingRequestedFromAlexaApp: 'LinkingRequestedFromAlexaApp',
  /** The Alexa app has the authorisation code, and completes the linking. The user then returns to this app. */
  LinkingInProgressInAlexaApp: 'LinkingInProgressInAlexaApp',
} as const;
export type AlexaLinkingStatus = (typeof AlexaLinkingStatus)[keyof typeof AlexaLinkingStatus];
