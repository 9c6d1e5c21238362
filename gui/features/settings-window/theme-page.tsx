/*
 * Points to the settings where theme and accent colours are chosen, and offers the block colours,
 * each with a small script drawn in them. The selected block theme is read from the app state, and
 * a click dispatches a theme with the new one. The outlines of the script are put together once,
 * when the module loads; a drawing then only looks up its colours.
 */
import {ExternalLink, Palette} from 'lucide-react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {BLOCK_THEMES, CUSTOM_BLOCK_THEME} from '../../../ui/themes/block-themes';
import {operationOf} from '../../base/commands/operations';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';
import {Choice, Choices} from './choices';
import {SectionHeader} from './section-page';
import styles from './settings.module.css';

/**
 * Each id is written to theme.blocks and is also the key by which BlockStack finds its colours, so
 * it must exist in BLOCK_THEMES or the page fails to render. While theme.blocks is
 * CUSTOM_BLOCK_THEME these choices are disabled, and the button below them leads on.
 */
const blockThemes: Array<{id: string; label: MessageDescriptor}> = [
  {id: 'three', label: {id: 'zp.blockColors.three', defaultMessage: 'Original'}},
  {id: 'high-contrast', label: {id: 'zp.blockColors.highContrast', defaultMessage: 'High Contrast'}},
  {id: 'dark', label: {id: 'zp.blockColors.dark', defaultMessage: 'Dark (Beta)'}}
];

export function ThemePage() {
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  return (
    <>
      <SectionHeader title={{id: 'zp.menuBar.theme', defaultMessage: 'Theme'}} />
      <div className={styles.note}>
        <Palette size={18} />
        <p>
          <FormattedMessage
            id="vn.settings.themeMoved"
            defaultMessage="Theme and accent colors apply across all of Ovelt and live in your Ovelt settings."
          />
        </p>
        {/* The application answers with its one settings window. */}
        <button type="button" className="button" onClick={() => window.open('/settings', '_blank')}>
          <FormattedMessage id="vn.settings.editCommunitySettings" defaultMessage="Edit my Ovelt settings" />
          <ExternalLink size={16} />
        </button>
      </div>
      <SectionHeader title={{id: 'zp.menuBar.blockColors', defaultMessage: 'Block Colors'}} />
      <Choices>
        {blockThemes.map(({id, label}) => (
          <Choice
            key={id}
            name={formatMessage(label)}
            isSelected={theme.blocks === id}
            disabled={theme.blocks === CUSTOM_BLOCK_THEME}
            onClick={() => dispatch(setTheme(theme.set('blocks', id)))}
          >
            <BlockStack theme={id} />
          </Choice>
        ))}
      </Choices>
      <button
        type="button"
        className={`button ${styles['below-choices']}`}
        onClick={() => operationOf('openAddonSettings')?.('editor-theme3')}
      >
        <FormattedMessage id="zp.blockColors.custom" defaultMessage="Customize in Addon Settings" />
        <ExternalLink size={16} />
      </button>
    </>
  );
}

/**
 * Drawn from left to right in relative steps: 27 across, dipping by 5 and coming back to the same
 * height. Started at x 4, it ends at 31, with the dip between 9 and 31.
 */
const NOTCH = 'h5c1.5 0 2 .5 3 1.5l2 2c1 1 1.5 1.5 3 1.5h6c1.5 0 2-.5 3-1.5l2-2c1-1 1.5-1.5 3-1.5';
/**
 * Runs the other way, from x 31 back to 9, as a bump 5 below the bottom edge, then rounds the
 * lower left corner and closes the path. It fits the dip of the next block only while both use the
 * same steps and the caller starts it at 31.
 */
const END = 'c-1.5 0-2 .5-3 1.5l-2 2c-1 1-1.5 1.5-3 1.5h-6c-1.5 0-2-.5-3-1.5l-2-2c-1-1-1.5-1.5-3-1.5H4a4 4 0 0 1-4-4z';
/**
 * The arch begins and ends at y 12, and the bottom edge lies at 34.
 */
const hat = (width: number): string => `M0 12c16-15 50-15 66 0H${width - 4}a4 4 0 0 1 4 4v14a4 4 0 0 1-4 4H31${END}`;
/**
 * The body is 24 high. The tops in the stack follow from these heights: 4 + 34 is 38, then 62 and
 * 86. Whoever changes a height must move every block below it.
 */
const command = (width: number): string =>
  `M0 4a4 4 0 0 1 4-4${NOTCH}H${width - 4}a4 4 0 0 1 4 4v16a4 4 0 0 1-4 4H31${END}`;

/** Category, outline, top, and the places and lengths of its words; one of them may stand in a field. */
const stack = [
  {
    category: 'event',
    path: hat(112),
    y: 4,
    words: [
      [10, 24],
      [42, 32]
    ],
    field: null
  },
  {
    category: 'motion',
    path: command(136),
    y: 38,
    words: [
      [10, 24],
      [84, 30]
    ],
    field: [44, 28]
  },
  {category: 'looks', path: command(118), y: 62, words: [[10, 16]], field: [36, 50]},
  {
    category: 'control',
    path: command(90),
    y: 86,
    words: [
      [10, 30],
      [48, 18]
    ],
    field: null
  }
] as const;

/** A small script in the colours of a block theme. */
function BlockStack({theme}: {theme: string}) {
  const {colors} = BLOCK_THEMES[theme];
  return (
    <svg viewBox="0 -4 186 124" aria-hidden>
      {stack.map(({category, path, y, words, field}) => {
        // Half way down the straight part of the block: between 12 and 34 under the arch, between
        // 0 and 24 otherwise. Fields sit at a fixed 4 to 20, centred on 12, so they suit only
        // blocks without an arch.
        const middle = category === 'event' ? 23 : 12;
        // The widest block is 136 of the 186 in the view, which leaves 25 on either side. The bar
        // in a field is inset by 8 at both ends: a field at 44 of width 28 gets one at 52 of width
        // 12.
        return (
          <g key={category} transform={`translate(25 ${y})`}>
            <path d={path} fill={colors[category].primary} stroke={colors[category].tertiary} />
            {field && <rect x={field[0]} y={4} width={field[1]} height={16} rx={8} fill={colors.textField} />}
            {words.map(([x, width]) => (
              <rect key={x} x={x} y={middle - 1.5} width={width} height={3} rx={1.5} fill={colors.text} />
            ))}
            {field && (
              <rect x={field[0] + 8} y={10.5} width={field[1] - 16} height={3} rx={1.5} fill={colors.textFieldText} />
            )}
          </g>
        );
      })}
    </svg>
  );
}
