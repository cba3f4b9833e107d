import { createHash } from 'node:crypto';
import type { AppConfig, FactoryResetHelp, NewsCard } from '../../src/core/appConfig/AppConfig.ts';
import { builtInAppConfig } from '../../src/core/appConfig/builtInAppConfig.ts';
import {
  germanAttention,
  germanHelpCenter,
  germanNews,
  germanResetOverline,
  germanResets,
} from './germanContent.ts';

const builtIn = builtInAppConfig as Required<AppConfig>;

/** A news card that isn't built into the app. Apps download it with their configuration. */
const latestNews: NewsCard = {
  id: 17,
  title: 'Air Puvra: fresh air',
  description: 'The air purifier measures, filters and shows you at a glance how good the air is.',
  shopURL: `${builtIn.zr2PartsShopURL}/air-puvra`,
  iconName: 'extrenalLink',
  imageURL: `${builtIn.configBaseURL}/news_air_puvra.png`,
};

/** All news cards, with the newest first. */
const news = [latestNews, ...builtIn.spotlightProducts].sort((one, other) => other.id - one.id);

const english: AppConfig = {
  ...builtIn,
  // A new card changes this number. The app then shows a badge on the tab with the news until the user opens it.
  currentSpotlightVersion: news[0]!.id,
  isAlexaAppToAppLinkingEnabled: true,
  spotlightProducts: news,
};

function inGerman(key: string, help: FactoryResetHelp): FactoryResetHelp {
  const german = germanResets[key];
  if (!german) return help;
  const { steps, ...texts } = german;
  const labels = Object.keys(help.steps);
  return {
    ...texts,
    overline: germanResetOverline,
    attention: germanAttention,
    steps: Object.fromEntries(
      steps.map((text, index) => {
        const address = help.steps[labels[index]!]?.match(/<link:(.*?)\/>/)?.[1];
        return [labels[index]!, text.replace('{link}', address ?? '')];
      }),
    ),
  };
}

const german: AppConfig = {
  ...english,
  spotlightProducts: news.map((card) => {
    const [title, description] = germanNews[card.id] ?? [card.title, card.description];
    return { ...card, title, description };
  }),
  factorResetHelpCenter: {
    help_center: germanHelpCenter,
    products: Object.fromEntries(
      Object.entries(builtIn.factorResetHelpCenter.products).map(([key, help]) => [key, inGerman(key, help)]),
    ),
  },
};

/** Adds the version, which is a hash of the content. Apps ignore a configuration whose version hasn't changed. */
const withVersion = (config: AppConfig): AppConfig => ({
  ...config,
  version: createHash('sha256')
    .update(JSON.stringify({ ...config, version: '' }))
    .digest('hex')
    .slice(0, 12),
});

export const remoteConfigs: Readonly<Record<string, AppConfig>> = {
  'config.en.json': withVersion(english),
  'config.de.json': withVersion(german),
};
