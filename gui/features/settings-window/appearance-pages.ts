export {LanguagePage} from './language-page';
export {ThemePage} from './theme-page';
export {WallpaperPage} from './wallpaper-page';
export {FontsPage} from './fonts-page';
