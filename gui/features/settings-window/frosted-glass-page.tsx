/*
 * Lets the user turn frosted glass on and tune it with three sliders. While a slider moves, the
 * new values go through slide, which has the preview function at hand; the switch goes through
 * set. What is to last is written into the theme in the store. The sliders are drawn only while
 * the effect is enabled.
 */
import {defineMessages, useIntl} from 'react-intl';
import {SwitchRow} from '../../../ui/controls/setting-row';
import {Slider} from '../../../ui/controls/slider';
import {useSetting} from '../../../ui/preferences/setting';
import {frostedGlass, previewFrostedGlass, type FrostedGlass} from '../../../ui/themes/looks/frosted-glass';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';
import {SectionHeader} from './section-page';
import {useSliding} from './use-sliding';
import styles from './frosted-glass-page.module.css';

const messages = defineMessages({
  title: {id: 'ov.frostedGlass.pageTitle', defaultMessage: 'Frosted Glass'},
  enabled: {id: 'ov.frostedGlass.enabled', defaultMessage: 'Enable Frosted Glass'},
  blurRadius: {id: 'ov.frostedGlass.blurRadius', defaultMessage: 'Blur Intensity'},
  opacity: {id: 'ov.frostedGlass.opacity', defaultMessage: 'Opacity'},
  themeBoost: {id: 'ov.frostedGlass.themeBoost', defaultMessage: 'Dark/Light Difference'}
});

/**
 * Steps of 0.05 pick up rounding errors in floating point: 0.1 + 0.05 gives 0.15000000000000002,
 * which is shown as 0.15.
 */
const twoDecimals = (value: number): string => value.toFixed(2);

/**
 * With as const the ids stay literal, so each can index both the messages and the glass values.
 * What remains besides id and textOf is spread onto the slider as its range.
 */
const sliders = [
  {id: 'blurRadius', min: 4, max: 24, step: 1, textOf: (value: number) => `${value}px`},
  {id: 'opacity', min: 0.05, max: 0.35, step: 0.01, textOf: twoDecimals},
  {id: 'themeBoost', min: 0.1, max: 0.55, step: 0.05, textOf: twoDecimals}
] as const;

export default function FrostedGlassPage() {
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  // Builds on the theme now in the store and changes its frostedGlass part, so the other choices
  // of the theme are carried along.
  const keep = (changed: FrostedGlass): unknown => dispatch(setTheme(theme.setAppearance({frostedGlass: changed})));
  // Every change passes a whole FrostedGlass object, made by copying glass and replacing one
  // field.
  const [glass, slide, set] = useSliding(useSetting(frostedGlass), previewFrostedGlass, keep);
  return (
    <>
      <SectionHeader title={messages.title} />
      <SwitchRow
        label={formatMessage(messages.enabled)}
        checked={glass.enabled}
        onChange={enabled => set({...glass, enabled})}
      />
      {glass.enabled && (
        <div className={styles.sliders}>
          {sliders.map(({id, textOf, ...range}) => (
            <div key={id}>
              <Slider
                {...range}
                label={formatMessage(messages[id])}
                value={glass[id]}
                text={textOf(glass[id])}
                onChange={value => slide({...glass, [id]: value})}
              />
              <p className="hint" aria-hidden>
                <span>{textOf(range.min)}</span>
                <span>{textOf(range.max)}</span>
              </p>
            </div>
          ))}
        </div>
      )}
    </>
  );
}
