import {addresses} from '../desktop/brand';

const POPULAR_WEB_FONTS = [
  'Open Sans',
  'Roboto',
  'Lato',
  'Montserrat',
  'Source Sans Pro',
  'Roboto Condensed',
  'Oswald',
  'Raleway',
  'Nunito',
  'Ubuntu',
  'Playfair Display',
  'Merriweather',
  'PT Sans',
  'Poppins',
  'Fira Sans',
  'Work Sans',
  'Roboto Slab',
  'Crimson Text',
  'Droid Sans',
  'Libre Baskerville'
];
const MOST_RESULTS = 10;

/** Style sheets of the families that come with the application. They join the page when they are loaded. */
const ownSheets = Object.entries(
  import.meta.glob([
    '/node_modules/@fontsource/*/400.css',
    '/node_modules/@fontsource/*/400-italic.css',
    '/node_modules/@fontsource/*/700.css',
    '/node_modules/@fontsource/*/700-italic.css'
  ])
);

const loadersOf = (family: string): Array<() => Promise<unknown>> => {
  const folder = `/${family.toLowerCase().replaceAll(' ', '-')}/`;
  return ownSheets.filter(([path]) => path.includes(folder)).map(([, load]) => load);
};

const loading = new Map<string, Promise<unknown>>();

/** Fails when the family cannot be had now; the next call tries again. */
export async function loadWebFont(name: string): Promise<void> {
  const family = name.trim();
  if (!family) return;
  if (!loading.has(family)) {
    const own = loadersOf(family);
    const load = own.length > 0 ? Promise.all(own.map(one => one())) : loadFromService(family);
    loading.set(family, load);
  }
  try {
    await loading.get(family);
  } catch (error) {
    loading.delete(family);
    throw new Error(`Failed to load font: ${family}`, {cause: error});
  }
}

function loadFromService(family: string): Promise<void> {
  if (!addresses.fontSheets) return Promise.reject(new Error('There is no font service'));
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.dataset.googleFont = family;
  const name = encodeURIComponent(family).replaceAll('%20', '+');
  link.href = `${addresses.fontSheets}/css2?family=${name}:ital,wght@0,400;0,700;1,400;1,700&display=swap`;
  return new Promise((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = error => {
      link.remove();
      reject(error);
    };
    document.head.append(link);
  });
}

/** The well-known ones, as far as they can be loaded. */
export const popularWebFonts = (): string[] =>
  POPULAR_WEB_FONTS.filter(family => addresses.fontSheets !== '' || loadersOf(family).length > 0);

let catalogue: Promise<string[]> | undefined;

/** Family names. Without an answer of the service, the well-known ones. */
const getWebFontList = (): Promise<string[]> => (catalogue ??= fetchFamilies().catch(() => popularWebFonts()));

async function fetchFamilies(): Promise<string[]> {
  const {fontSheets, fontCatalogue, fontList} = addresses;
  const key = process.env.GOOGLE_FONTS_API_KEY;
  const address =
    key && fontList
      ? `${fontList}/webfonts/v1/webfonts?key=${key}&sort=popularity`
      : fontCatalogue && `${fontCatalogue}/metadata/fonts`;
  if (!fontSheets || !address) return popularWebFonts();
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`Web font list: ${answer.status}`);
  // The service guards its list against being run as a script.
  const {items, familyMetadataList} = JSON.parse((await answer.text()).replace(/^\)\]\}'\s*/, ''));
  return (items ?? familyMetadataList ?? []).map(({family}: {family: string}) => family);
}

/** At most ten families whose names have this text in them. */
export async function searchWebFonts(query: string): Promise<string[]> {
  const text = query.toLowerCase();
  return (await getWebFontList()).filter(family => family.toLowerCase().includes(text)).slice(0, MOST_RESULTS);
}

export async function isWebFontAvailable(name: string): Promise<boolean> {
  return (await getWebFontList()).some(family => family.toLowerCase() === name.toLowerCase());
}
