import './take-assets';
import '../../ui/styles/page';
import {createRoot} from 'react-dom/client';
import {installAdapter, pageAdapter} from '../engine/adapter';
import {followLocale} from '../locales/translate';
import {PackagerApp} from './packager-app';

installAdapter(pageAdapter);
await followLocale();
createRoot(document.getElementById('app')!).render(<PackagerApp />);
document.body.setAttribute('p4-loaded', '');
