/*
 * Shows the settings for how the packaged project looks and starts: title, icon, loading screen,
 * controls, colours and monitors. Each row is bound to its setting by path and stores a change at
 * once; the card itself reads only two settings, to decide what else to show. The title typed here
 * also names the browser page while the panel is open.
 */
import {useTranslation} from '../locales/translate';
import {Card} from '../page/card';
import {CheckboxOption, ColorOption, ImageField, RadioOption, TextOption, useOptions, useSettings} from './fields';
import {FieldRow, Heading, Hint} from './rows';

export function PlayerCard() {
  const translate = useTranslation();
  const settings = useSettings();
  // Needed only for the conditional rows. Without a loading image there is nothing to scale, so
  // the choice of its size is hidden; the stored `imageMode` stays and applies again with the next
  // image. Autoplay merely adds a hint.
  const {autoplay, loadingScreen} = useOptions();
  // The reset has to cover the rows below. `app` is not named as a whole, because it also holds
  // settings that this card does not show, such as `app.windowMode`; only the icon and the title
  // are listed. The other entries are whole groups, or a single setting in the case of `autoplay`.
  // A new row outside these paths would keep its value on a reset.
  return (
    <Card
      title={translate('options.playerOptions')}
      accent="#9966FF"
      reset={() =>
        settings.reset([
          'app.icon',
          'app.windowTitle',
          'loadingScreen',
          'autoplay',
          'controls',
          'appearance',
          'monitors'
        ])
      }
    >
      <TextOption path="app.windowTitle" label="options.pageTitle" />
      <FieldRow name={translate('options.icon')} isGroup>
        <ImageField path="app.icon" sizes={[64, 32, 16]} />
      </FieldRow>

      <Heading>{translate('options.loadingScreen')}</Heading>
      <CheckboxOption path="loadingScreen.progressBar" label="options.showProgressBar" />
      <TextOption
        path="loadingScreen.text"
        label="options.loadingScreenText"
        placeholder={translate('options.loadingScreenTextPlaceholder')}
      />
      <FieldRow name={translate('options.loadingScreenImage')} isGroup>
        <ImageField path="loadingScreen.image" />
      </FieldRow>
      {loadingScreen.image && (
        <>
          <RadioOption path="loadingScreen.imageMode" value="normal" label="options.sizeNormal" />
          <RadioOption path="loadingScreen.imageMode" value="stretch" label="options.sizeStretch" />
        </>
      )}

      <Heading>{translate('options.controls')}</Heading>
      <CheckboxOption path="autoplay" label="options.autoplay" />
      {autoplay && <Hint indented>{translate('options.autoplayHint')}</Hint>}
      <CheckboxOption path="controls.greenFlag.enabled" label="options.showFlag" />
      <CheckboxOption path="controls.stopAll.enabled" label="options.showStop" />
      <CheckboxOption path="controls.pause.enabled" label="options.showPause" />
      <CheckboxOption path="controls.fullscreen.enabled" label="options.showFullscreen" />
      <Hint>{translate('options.controlsHelp')}</Hint>

      <Heading>{translate('options.colors')}</Heading>
      <ColorOption path="appearance.background" label="options.backgroundColor" />
      <ColorOption path="appearance.foreground" label="options.foregroundColor" />
      <ColorOption path="appearance.accent" label="options.accentColor" />

      <Heading>{translate('options.monitors')}</Heading>
      <CheckboxOption path="monitors.editableLists" label="options.editableLists" />
      <ColorOption path="monitors.variableColor" label="options.variableColor" />
      <ColorOption path="monitors.listColor" label="options.listColor" />
    </Card>
  );
}
