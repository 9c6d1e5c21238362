/*
 * Shows name, place, visibility, size and direction of a sprite and reports each change through
 * its own callback. It keeps no values itself: the fields hold what is being typed, and a
 * submitted value comes back through the props. The pieces are built first and then put together
 * in one of two layouts, by the size of the stage. When disabled, the text fields are empty and
 * neither visibility button is selected.
 */
import {ArrowLeftRight, ArrowUpDown, Eye, EyeOff, type LucideIcon} from 'lucide-react';
import {memo, type InputHTMLAttributes} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import type {RotationStyle} from '../../../project/records';
import type {StageDisplaySize} from '../../base/screen-sizes';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {ToggleButtons} from '../../../ui/controls/toggle-buttons';
import {classes} from '../../../ui/styles/classes';
import {DirectionPicker} from './direction-picker';
import styles from './sprite-info.module.css';

/**
 * Has to stay outside the component, so that its type is the same at each drawing and an input
 * keeps its focus. The spread comes last, so a type among the props would win.
 */
const Field = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input type="text" {...props} />);

export interface SpriteInfoChanges {
  /**
   * Called with the submitted text. The callbacks for numbers get it already converted.
   */
  onChangeName: (name: string) => void;
  onChangeX: (x: number) => void;
  onChangeY: (y: number) => void;
  onChangeSize: (size: number) => void;
  onChangeDirection: (direction: number) => void;
  onChangeRotationStyle: (style: RotationStyle) => void;
  onChangeVisibility: (visible: boolean) => void;
}

/** Whole numbers: a running sprite redraws the panel only when they change. */
export interface SpriteInfoValues {
  name?: string;
  x?: number;
  y?: number;
  size?: number;
  direction?: number;
  /**
   * Has three states: while it is undefined neither the show nor the hide button is selected.
   */
  visible?: boolean;
  rotationStyle?: RotationStyle;
}

interface SpriteInfoProps extends SpriteInfoValues, SpriteInfoChanges {
  disabled: boolean;
  stageSize: StageDisplaySize;
}

/** What the selected sprite is like, to see and to change. */
export const SpriteInfo = memo((props: SpriteInfoProps) => {
  const {name, x, y, size, disabled, stageSize, visible} = props;
  const intl = useIntl();
  // The small layout has room for name and place only.
  const isSmall = stageSize === 'small';
  const hasIcons = stageSize === 'large' || stageSize === 'full';
  // A plain function that returns an element, not a component. Used as a component it would be a
  // new type at each drawing, and the field would lose what is being typed.
  const number = (value: number | undefined, onSubmit: (value: number) => void, more?: {placeholder: string}) => (
    <Field
      className="field field-number"
      disabled={disabled}
      // An empty text would make the field one for texts.
      value={disabled ? '' : value}
      onSubmit={typed => onSubmit(Number(typed))}
      {...more}
    />
  );
  // Used by both layouts. The small one has no visible label beside it, so the field carries its
  // own for screen readers.
  const nameField = (
    <Field
      className={`field ${styles.name}`}
      disabled={disabled}
      aria-label={intl.formatMessage({id: 'gui.SpriteInfo.sprite', defaultMessage: 'Sprite'})}
      placeholder={intl.formatMessage({id: 'gui.SpriteInfo.spritePlaceholder', defaultMessage: 'Name'})}
      value={disabled ? '' : name}
      onSubmit={typed => props.onChangeName(String(typed))}
    />
  );
  // The label is both the text before the field and the placeholder inside it. The icon is added
  // only on the large and full stage sizes.
  const axis = (label: string, Icon: LucideIcon, value: number | undefined, onSubmit: (value: number) => void) => (
    <label className="labelled">
      {hasIcons && <Icon size={16} className={styles.icon} />}
      {label}
      {number(value, onSubmit, {placeholder: label})}
    </label>
  );
  // A fragment, so that both labels are direct children of whichever row they are put in.
  const place = (
    <>
      {axis('x', ArrowLeftRight, x, props.onChangeX)}
      {axis('y', ArrowUpDown, y, props.onChangeY)}
    </>
  );
  // Returns before size, visibility and direction are built, so these cannot be changed here at
  // the small size.
  if (isSmall) {
    return (
      <div className={styles['sprite-info']}>
        <div className={styles.row}>{nameField}</div>
        <div className={`${styles.row} ${styles.narrow}`}>{place}</div>
      </div>
    );
  }
  return (
    <div className={classes(styles['sprite-info'], stageSize === 'constrained' && styles.tight)}>
      <div className={styles.row}>
        <label className={`labelled ${styles.grows}`}>
          <FormattedMessage id="gui.SpriteInfo.sprite" defaultMessage="Sprite" />
          {nameField}
        </label>
        {place}
      </div>
      <div className={styles.row}>
        <span className="labelled">
          {hasIcons && <FormattedMessage id="gui.SpriteInfo.show" defaultMessage="Show" />}
          <ToggleButtons
            disabled={disabled}
            buttons={[
              {
                title: intl.formatMessage({id: 'gui.SpriteInfo.showSprite', defaultMessage: 'Show sprite'}),
                icon: Eye,
                isSelected: visible === true && !disabled,
                // Reports the wanted state rather than a toggle, so a click on the button already
                // selected asks for the same state again.
                handleClick: () => props.onChangeVisibility(true)
              },
              {
                title: intl.formatMessage({id: 'gui.SpriteInfo.hideSprite', defaultMessage: 'Hide sprite'}),
                icon: EyeOff,
                isSelected: visible === false && !disabled,
                handleClick: () => props.onChangeVisibility(false)
              }
            ]}
          />
        </span>
        <label className="labelled">
          <FormattedMessage id="gui.SpriteInfo.size" defaultMessage="Size" />
          {number(size, props.onChangeSize)}
        </label>
        <DirectionPicker
          direction={props.direction}
          disabled={disabled}
          rotationStyle={props.rotationStyle}
          onChangeDirection={props.onChangeDirection}
          onChangeRotationStyle={props.onChangeRotationStyle}
        />
      </div>
    </div>
  );
});
// The function inside memo is anonymous, so React's developer tools would have no name to show.
SpriteInfo.displayName = 'SpriteInfo';
