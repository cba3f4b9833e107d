/*
 * Builds one object of cloud functions from the separate services and a login context. An entry
 * can have two layers: an inner one that supplies the account token as the first argument, and an
 * outer one that runs the call through the error policy. Entries without the outer layer hand
 * failures straight to the caller, while those with it may resolve to undefined after an alert.
 * The bound token stays the same for the life of the object, whatever happens to the login later.
 */
import type { Automation } from '#/devices/schedules/automation';
import type { SettingsDocument } from '../document/settingsDocument';
import { AirPuvraFilterStatusService } from './airPuvraFilterStatusService';
import { alexaService } from './alexaService';
import { authService } from './authService';
import { AutomationService } from './automationService';
import { cloudService } from './cloudService';
import { callWithErrorPolicy, type SpecialOperation } from './errorPolicy';
import { legalService } from './legalService';
import type { LoginContext } from './refusedLogin';
import { WeatherService } from './weatherService';

/**
 * The token has to be the first parameter, because the wrappers below put it in front of the
 * caller's arguments and keep the types of the others.
 */
type WithToken<A extends unknown[], R> = (token: string, ...args: A) => R;

/**
 * Creates the functions that send requests to the cloud with one user's account token. Device clients keep the API that
 * they were created with. If nobody was logged in at that time, their requests use the token of the current user.
 */
export function createCloudApi(loginContext: LoginContext) {
  const { boundToken, readAccountToken } = loginContext;

  // Service functions arrive here detached from their objects, so they mustn't rely on `this`.
  const bound =
    <A extends unknown[], R>(operation: WithToken<A, R>) =>
    (...args: A): R =>
      operation(boundToken, ...args);

  // The current token is read at each call, not when the wrapper is made, so a client created
  // before the login works after it. A bound token takes precedence, even if another one has been
  // stored since.
  const boundElseCurrent =
    <A extends unknown[], R>(operation: WithToken<A, R>) =>
    (...args: A): R =>
      operation(boundToken || readAccountToken(), ...args);

  // The operation is passed on as a closure, because the policy may run it a second time with the
  // same arguments, after a 401 that the recheck of the token doesn't confirm.
  const withPolicy =
    <A extends unknown[], T>(operation: (...args: A) => Promise<T>, special?: SpecialOperation) =>
    (...args: A): Promise<T | undefined> =>
      callWithErrorPolicy(() => operation(...args), loginContext, special);

  return {
    sendRestCommand: boundElseCurrent(cloudService.sendRestCommand),
    getDeviceInfo: boundElseCurrent(cloudService.getDeviceInfo),
    getDeviceState: boundElseCurrent(cloudService.getDeviceState),
    getDevicePing: boundElseCurrent(cloudService.getDevicePing),
    updateFW: boundElseCurrent(cloudService.updateFW),
    setDeviceState: withPolicy(boundElseCurrent(cloudService.setDeviceState), 'setDeviceState'),
    sendCommand: boundElseCurrent(cloudService.sendCommand),

    updateDevice: withPolicy(bound(cloudService.updateDevice)),
    setDeviceGroupState: bound(cloudService.setDeviceGroupState),
    sendGroupCommand: bound(cloudService.sendGroupCommand),
    sendBatchCommand: bound(cloudService.sendBatchCommand),

    getSettingsFromCloud: withPolicy((token?: string) => cloudService.syncDataFromCloud(token ?? boundToken)),
    sendSettingsToCloud: withPolicy((data: SettingsDocument) =>
      cloudService.syncDataToCloud(boundToken, data),
    ),
    getEffects: withPolicy(bound(cloudService.getEffects)),
    saveEffects: withPolicy(bound(cloudService.saveAllEffects)),
    addUpdateEffects: withPolicy(bound(cloudService.addUpdateEffects)),
    addUpdateEffectsWithoutThirdParty: withPolicy(bound(cloudService.addUpdateEffectsWithoutThirdParty)),
    deleteEffects: withPolicy(bound(cloudService.deleteEffects)),

    // The list is wrapped in an object here, and a failure reaches the caller without an alert
    // from the policy.
    saveAutomation: (automations: Automation[]) =>
      AutomationService.saveAutomation(boundToken, { automations }),
    runAutomation: withPolicy(bound(AutomationService.runAutomation)),
    getWeatherCondition: bound(WeatherService.getWeatherCondition),
    getAirQuality: bound(WeatherService.getAirQuality),
    checkFilterCode: withPolicy(bound(AirPuvraFilterStatusService.checkFilterCode)),
    createRelationWithFilterCodeAndLocalDeviceId: withPolicy(
      bound(AirPuvraFilterStatusService.createRelationWithFilterCodeAndLocalDeviceId),
    ),

    getAlexaLinkingUrls: withPolicy(bound(alexaService.getAlexaLinkingUrls)),
    getAlexaLinkingStatus: withPolicy(bound(alexaService.getAlexaLinkingStatus)),
    getAlexaLinkingCode: withPolicy(bound(alexaService.getAlexaLinkingCode)),
    loginWithAlexa: withPolicy(({ code, state }: { code: string; state: string }) =>
      alexaService.loginWithAlexa(boundToken, { code, state }),
    ),
    unlinkAlexa: withPolicy(bound(alexaService.unlinkAlexa)),
    getTermsOfUse: legalService.getTermsOfUse,
    getPrivacyPolicy: legalService.getPrivacyPolicy,

    profileLogin: withPolicy(authService.login),
    profileRegister: withPolicy(authService.register, 'register'),
    profileGet: withPolicy((token?: string) => authService.profile(token || boundToken)),
    profileEdit: withPolicy(bound(authService.updateProfile)),
    profileDelete: bound(authService.remove),
    profileChangePassword: withPolicy(bound(authService.changePassword), 'changePassword'),
    profileRequestPasswordReset: withPolicy(authService.requestPasswordReset),
    profileRequestConfirmationEmail: withPolicy(bound(authService.confirmationEmail)),
    registerPushToken: withPolicy(bound(authService.registerPushToken)),
    deletePushToken: withPolicy(bound(authService.deletePushToken)),
  };
}

/**
 * Derived from the returned object, so entries under the policy have undefined in their result
 * type, and callers have to deal with it.
 */
export type CloudApi = ReturnType<typeof createCloudApi>;
