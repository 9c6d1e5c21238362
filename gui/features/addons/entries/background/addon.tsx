/*
 * Puts the theme's wallpaper, or the hills if it has none, behind the whole editor through a CSS
 * property and a class on the body. The component draws nothing itself.
 */
import {useEffect} from 'react';
import {cssString} from '../../../../../common/css-string';
import {addressOf} from '../../../../../ui/themes/wallpaper-pictures';
import {useAppSelector} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import hills from './hills.svg';
import style from './style.css?inline';

const run: Userscript = ({addon}) =>
  addon.tab.show(
    function Background() {
      const url = useAppSelector(state => state.scratchGui.theme.theme.wallpaper?.url);
      useEffect(() => {
        // An address can arrive after the wallpaper was changed or the addon turned off; it must
        // not replace the newer one then.
        let isWanted = true;
        const {style: page, classList} = document.body;
        void Promise.resolve(url ? addressOf(url) : hills).then(address => {
          if (isWanted) page.setProperty('--kq-background', `url(${cssString(address || hills)})`);
        });
        classList.add('kq-background');
        return () => {
          isWanted = false;
          classList.remove('kq-background');
        };
      }, [url]);
      return null;
    },
    {isEverywhere: true}
  );

export const resources = {'userscript.js': run, 'style.css': style};
