import { createElement, type ReactElement } from 'react';
import * as weatherIcons from '#/icons/weatherIcons';
import { weatherPictures } from './weatherSymbol';

/** The weather service's codes with their pictures; a code that it adds later has none. */
export const WeatherIcon: Readonly<Partial<Record<string, ReactElement>>> = Object.fromEntries(
  weatherPictures.map(({ code, icon }) => [
    code,
    // biome-ignore lint/performance/noDynamicNamespaceImportAccess: all of these pictures are needed
    createElement(weatherIcons[icon], { key: code }),
  ]),
);
