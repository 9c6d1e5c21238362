/*
 * Starts the page: the adapter is installed and the language settled before the app is drawn.
 */
import './take-assets';
import '../../ui/styles/page';
import {createRoot} from 'react-dom/client';
import {leaveKeysToInputMethod} from '../../common/composition';
import {installAdapter, pageAdapter} from '../engine/adapter';
import {cleanLargeAssetCache} from '../engine/large-asset-cache';
import {followLocale} from '../locales/translate';
import {PackagerApp} from './packager-app';

installAdapter(pageAdapter);
leaveKeysToInputMethod();
// Without a database nothing was kept.
cleanLargeAssetCache().catch(() => {});
await followLocale();
createRoot(document.getElementById('app')!).render(<PackagerApp />);
// `render` only schedules the drawing, so this mark can be set before the app's elements exist.
document.body.setAttribute('p4-loaded', '');
