import { createElement, type ReactElement } from 'react';
import * as weatherIcons from '#/icons/weatherIcons';
import { weatherPictures } from './weatherSymbol';

/** The weather icons, by the weather service's codes. Codes that the service adds later have no icon. */
export const WeatherIcon: Readonly<Partial<Record<string, ReactElement>>> = Object.fromEntries(
  weatherPictures.map(({ code, icon }) => [
    code,
    // biome-ignore lint/performance/noDynamicNamespaceImportAccess: all of these pictures are needed
    createElement(weatherIcons[icon], { key: code }),
  ]),
);
