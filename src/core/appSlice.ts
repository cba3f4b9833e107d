import { createSelector, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { AppConfig } from './appConfig/AppConfig';
import { builtInAppConfig } from './appConfig/builtInAppConfig';
import { customColors } from './appConfig/customColors';
import { customTemperatures } from './appConfig/customTemperatures';
import { factorResetHelpCenter } from './appConfig/factorResetHelpCenter';
import type { StoreState } from './store/storeAccess';
import { generateNavigationTheme } from './themes/navigationTheme';
import { themes } from './themes/themes';

export type HomeTab = 'devices' | 'rooms' | 'groups';

export interface WeatherConditions {
  /** Degrees Celsius. */
  airTemperature?: number;
  symbolCode?: string;
  maxTemp?: number;
  minTemp?: number;
  /** The cloud's response about the air quality at the phone's position, not yet validated. */
  airQuality?: unknown;
}

export interface AppState {
  isAlexaLinked: boolean;
  /** Admin: the device setup connects to the virtual device at `virtualDeviceIP`, not to a device's access point. */
  skipAP: boolean;
  skipFWUpdate: boolean;
  skipOnboardingNotice: boolean;
  /** Admin: virtual devices may open several connections from one address. */
  allowMulitpleVirtualDeviceConnections: boolean;
  activeRoomGroupDeviceTab: HomeTab;
  /** Admin: reach devices through the cloud only. */
  cloudOnly: boolean;
  isAdmin: boolean;
  config: AppConfig;
  virtualDeviceIP?: string;
  /** Whether the user owns the partner brand's skin. */
  isVanteriBlackSkinUser?: boolean;
  /** A date, converted with `String()`. */
  lastCheckForUpdates?: string;
  termsOfUse?: string;
  termsOfUseVersion?: string;
  /** The language in which the terms of use were requested. */
  termsOfUseLanguage?: string;
  privacyPolicy?: string;
  privacyPolicyVersion?: string;
  privacyPolicyLanguage?: string;
  isSiriLinked?: boolean;
  /** Version of the news cards that the user has last seen. */
  spotlightVersion?: number;
  weatherConditions?: WeatherConditions;
}

declare module './store/storeAccess' {
  interface StoreState {
    app: AppState;
  }
}

const initialState: AppState = {
  isAlexaLinked: false,
  skipAP: false,
  skipFWUpdate: true,
  skipOnboardingNotice: false,
  allowMulitpleVirtualDeviceConnections: false,
  activeRoomGroupDeviceTab: 'devices',
  cloudOnly: false,
  isAdmin: false,
  config: builtInAppConfig,
};

const set =
  <Field extends keyof AppState>(field: Field) =>
  (state: AppState, { payload }: PayloadAction<AppState[Field]>): void => {
    state[field] = payload;
  };

interface LegalText {
  version: string;
  content: string;
  language?: string;
}

export const appSlice = createSlice({
  name: 'app',
  initialState,
  reducers: {
    setVirtualDeviceIP: set('virtualDeviceIP'),
    setSkipAP: set('skipAP'),
    setCloudOnly: set('cloudOnly'),
    setSkipFWUpdate: set('skipFWUpdate'),
    setSkipOnboardingNotice: set('skipOnboardingNotice'),
    setAllowMultipleVirtualDeviceConnections: set('allowMulitpleVirtualDeviceConnections'),
    /** The cloud sync listens to this action, and sends the user's settings. */
    setIsAlexaLinked: set('isAlexaLinked'),
    /** For values from the cloud, which must not be sent back. */
    setIsAlexaLinkedWithoutSync: set('isAlexaLinked'),
    /** The cloud sync listens to this action, and sends the user's settings. */
    setIsVanteriBlackSkinUser: set('isVanteriBlackSkinUser'),
    /** For values from the cloud, which must not be sent back. */
    setIsVanteriBlackSkinUserState: set('isVanteriBlackSkinUser'),
    setLastCheckForUpdates: set('lastCheckForUpdates'),
    setTermsOfUse(state, { payload }: PayloadAction<LegalText>) {
      state.termsOfUseVersion = payload.version;
      state.termsOfUse = payload.content;
      state.termsOfUseLanguage = payload.language;
    },
    setPrivacyPolicy(state, { payload }: PayloadAction<LegalText>) {
      state.privacyPolicyVersion = payload.version;
      state.privacyPolicy = payload.content;
      state.privacyPolicyLanguage = payload.language;
    },
    setActiveRoomDeviceTab: set('activeRoomGroupDeviceTab'),
    setIsAdmin: set('isAdmin'),
    setIsSiriLinked: set('isSiriLinked'),
    setSpotlightVersion: set('spotlightVersion'),
    setConfig: set('config'),
    setWeatherConditions: set('weatherConditions'),
  },
});

export const appActions = appSlice.actions;

type WithApp = Pick<StoreState, 'app'>;

export const getIsAdmin = (state: WithApp) => state.app.isAdmin;
export const getSpotlightVersion = (state: WithApp) => state.app.spotlightVersion ?? 0;
export const getActiveRoomGroupDeviceTab = (state: WithApp) => state.app.activeRoomGroupDeviceTab;
export const getVirtualDeviceIP = (state: WithApp) => state.app.virtualDeviceIP;
export const getSkipAP = (state: WithApp) => state.app.skipAP;
export const getCloudOnly = (state: WithApp) => state.app.cloudOnly;
export const getSkipFWUpdate = (state: WithApp) => state.app.skipFWUpdate;
export const getSkipOnboardingNotice = (state: WithApp) => state.app.skipOnboardingNotice;
export const getAllowMultipleVirtualDeviceConnections = (state: WithApp) =>
  state.app.allowMulitpleVirtualDeviceConnections;
export const getIsAlexaLinked = (state: WithApp) => !!state.app.isAlexaLinked;
export const getIsVanteriBlackSkinUser = (state: WithApp) => !!state.app.isVanteriBlackSkinUser;
export const getIsSiriLinked = (state: WithApp) => !!state.app.isSiriLinked;
export const getWeatherConditions = (state: WithApp) => state.app.weatherConditions;

export const getLastCheckForUpdates = createSelector(
  [(state: WithApp) => state.app.lastCheckForUpdates],
  (text) => (text === undefined ? undefined : new Date(text)),
);

export const getTerms = createSelector(
  [(state: WithApp) => state.app],
  ({
    termsOfUse,
    privacyPolicy,
    termsOfUseVersion,
    privacyPolicyVersion,
    termsOfUseLanguage,
    privacyPolicyLanguage,
  }) => ({
    termsOfUse,
    privacyPolicy,
    termsOfUseVersion,
    privacyPolicyVersion,
    termsOfUseLanguage,
    privacyPolicyLanguage,
  }),
);

export const getConfig = (state: WithApp) => state.app.config;
export const getConfigColors = (state: WithApp) => getConfig(state).customColors ?? customColors;
export const getConfigTemperatures = (state: WithApp) =>
  getConfig(state).customTemperatures ?? customTemperatures;
export const getFactoryResetHelpCenter = (state: WithApp) =>
  getConfig(state).factorResetHelpCenter ?? factorResetHelpCenter;
export const getThemesFromConfig = (state: WithApp) => getConfig(state).themes ?? themes;
export const getAlexaAppToAppLinkingStatus = (state: WithApp) =>
  !!getConfig(state).isAlexaAppToAppLinkingEnabled;
export const getDeviceMapping = (state: WithApp) => getConfig(state).devicesMapping;

const noScreens: string[] = [];
export const getWebviewScreens = (state: WithApp) => getConfig(state).webviewScreens ?? noScreens;

/** Returns the theme for the navigators, or the light theme if the app's configuration has no theme with this id. */
export const getThemeById = (id: string | undefined) =>
  createSelector([(state: WithApp) => getConfig(state).themes], (list) =>
    generateNavigationTheme(id ? list?.find((theme) => theme.id === id) : undefined),
  );
