import { readFile } from 'node:fs/promises';
import { HttpError, type Request, type Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import { articles } from './articles.ts';
import { html, page } from './page.ts';

type Language = 'de' | 'en';

const languageOf = ({ headers }: Request): Language =>
  headers['accept-language']?.startsWith('de') ? 'de' : 'en';

const notFound = () => new HttpError(404, 'No such page');

function website(request: Request) {
  const path = (request.params.rest ?? '').replace(/\/$/, '');
  const article = articles.find(({ paths }) => paths.includes(path));
  if (!article) throw notFound();
  const language = languageOf(request);
  const [title, ...paragraphs] = article[language];
  const help = articles.filter((other) => other !== article && other.paths[0]!.startsWith('faq'));
  return page({
    title,
    language,
    body: html`${paragraphs.map((text) => html`<p>${text}</p>`)}
<ul>${help.map(({ paths, [language]: [name] }) => html`<li><a href="/website/${paths[0]}">${name}</a></li>`)}</ul>`,
  });
}

interface Product {
  title: string;
  description: string;
  shopURL: string;
  imageURL: string;
}

const PRODUCT_URL = '{{cloud}}/shop/products/';

/** Reads the shop's products from the app's news. */
async function readProducts(language: Language): Promise<Product[]> {
  const config = await readFile(new URL(`../assets/config.${language}.json`, import.meta.url), 'utf8');
  const { spotlightProducts } = JSON.parse(config) as { spotlightProducts: Product[] };
  return spotlightProducts.filter(({ shopURL }) => shopURL.startsWith(PRODUCT_URL));
}

async function shop(request: Request) {
  const language = languageOf(request);
  const all = await readProducts(language);
  const [, name] = /^products\/([^/]+)\/?$/.exec(request.params.rest ?? '') ?? [];
  const products = name ? all.filter(({ shopURL }) => shopURL === PRODUCT_URL + name) : all;
  if (products.length === 0) throw notFound();
  const local = (address: string) => address.replace('{{cloud}}', '');
  return page({
    title: 'Tovra Shop',
    language,
    body: html`${products.map(
      ({ title, description, shopURL, imageURL }) => html`<article>
  <h2><a href="${local(shopURL)}">${title}</a></h2>
  <img src="${local(imageURL)}" alt="" width="240">
  <p>${description}</p>
</article>`,
    )}`,
  });
}

/** The maker's website and shop, which the app links to. */
export const websiteRoutes: readonly Route<Cloud>[] = [
  { method: 'GET', path: '/website', handle: website },
  { method: 'GET', path: '/website/*', handle: website },
  { method: 'GET', path: '/shop', handle: shop },
  { method: 'GET', path: '/shop/*', handle: shop },
];
