/*
 * Lets wallpapers be added by address or from a file, chosen, removed, and adjusted in opacity,
 * darkness and grid. The wallpaper in use is part of the theme in the app state, while those added
 * here are listed in wallpaperHistory. An uploaded file becomes a string through keepPicture and
 * from then on takes the same path as a typed address; addressOf turns either into something an
 * image can load. Moving sliders only show their levels, and the theme is written once they rest.
 */
import {CircleAlert, Upload} from 'lucide-react';
import {useEffect, useRef, useState, type FormEvent} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {Checkbox} from '../../../ui/controls/checkbox';
import {RemoveButton} from '../../../ui/controls/remove-button';
import {Slider} from '../../../ui/controls/slider';
import {Spinner} from '../../../ui/controls/spinner';
import {useSetting} from '../../../ui/preferences/setting';
import {forgetUse, noteUse, wallpaperHistory} from '../../../ui/themes/histories';
import type {Wallpaper} from '../../../ui/themes/theme';
import {showWallpaperLevels} from '../../../ui/themes/wallpaper';
import {addressOf, isStoredPicture, keepPicture} from '../../../ui/themes/wallpaper-pictures';
import {useAppSelector, type AppState} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';
import {Choice, Choices} from './choices';
import {SectionHeader} from './section-page';
import {useSliding} from './use-sliding';
import settingsStyles from './settings.module.css';
import styles from './wallpaper-page.module.css';

const messages = defineMessages({
  title: {id: 'zp.menuBar.wallpaper', defaultMessage: 'Wallpaper'},
  placeholder: {id: 'vn.settings.wallpaperPlaceholder', defaultMessage: 'Enter image URL...'},
  opacity: {id: 'zp.wallpaper.opacity', defaultMessage: 'Opacity:'},
  darkness: {id: 'zp.wallpaper.darkness', defaultMessage: 'Darkness:'},
  none: {id: 'zp.wallpaper.noWallpaper', defaultMessage: 'No wallpaper'},
  uploaded: {id: 'vn.settings.uploadedWallpaper', defaultMessage: 'Uploaded picture'},
  remove: {id: 'vn.settings.removeWallpaper', defaultMessage: 'Remove wallpaper'}
});

/**
 * Rounding hides the remainders of binary fractions: 0.30000000000000004 still reads 30%.
 */
const percent = (level: number): string => `${Math.round(level * 100)}%`;

export function WallpaperPage() {
  const {wallpaper} = useAppSelector(state => state.scratchGui.theme.theme);
  const store = useStore<AppState>();
  const {formatMessage} = useIntl();
  const history = useSetting(wallpaperHistory);
  // Callers name only what they change, and the rest is taken from the theme at the moment of the
  // call. The wallpaper of the render would not do: an upload goes on with the function it was
  // given when it began, and would write back levels that have since moved.
  const setWallpaper = (changes: Partial<Wallpaper>): void => {
    // While a picture is read, the user may choose something else.
    const {theme} = store.getState().scratchGui.theme;
    store.dispatch(setTheme(theme.set('wallpaper', {...theme.wallpaper, ...changes})));
  };
  // Until the sliders rest, levels holds the moved values, not those of the theme. Each slider
  // spreads them, so moving darkness shortly after opacity keeps both. They reach setWallpaper
  // after 300 ms without a move, or when the page is left before that.
  const [levels, slide] = useSliding(
    {opacity: wallpaper.opacity, darkness: wallpaper.darkness},
    moved => {
      // Without a picture there is nothing to show the levels on, but they are still kept for the
      // next one.
      if (wallpaper.url) showWallpaperLevels(moved);
    },
    setWallpaper
  );
  const add = (url: string): void => {
    noteUse(wallpaperHistory, url);
    setWallpaper({url});
  };
  const remove = (url: string): void => {
    forgetUse(wallpaperHistory, url);
    // If the one in use were only forgotten, the list below would put it back in front, as it adds
    // a current wallpaper that the history lacks. Removing another one leaves the theme as it is.
    if (wallpaper.url === url) setWallpaper({url: ''});
  };
  // One that came with a theme is not among those that were added here.
  const known = wallpaper.url && !history.includes(wallpaper.url) ? [wallpaper.url, ...history] : history;
  // Choosing from the list does not touch the history. A wallpaper that is not in the history is
  // therefore listed only while it is in use, and is gone from here once another is chosen.
  return (
    <>
      <SectionHeader title={messages.title} />
      <AddWallpaper onAdd={add} />
      <div className={styles.levels}>
        <Slider
          label={formatMessage(messages.opacity)}
          min={0.1}
          max={1}
          step={0.1}
          value={levels.opacity}
          text={percent(levels.opacity)}
          onChange={opacity => slide({...levels, opacity})}
        />
        <Slider
          label={formatMessage(messages.darkness)}
          min={0}
          max={0.8}
          step={0.1}
          value={levels.darkness}
          text={percent(levels.darkness)}
          onChange={darkness => slide({...levels, darkness})}
        />
        <label className="labelled">
          <FormattedMessage id="zp.wallpaper.showGrid" defaultMessage="Show Grid:" tagName="span" />
          <Checkbox
            checked={wallpaper.gridVisible}
            onChange={event => setWallpaper({gridVisible: event.target.checked})}
          />
        </label>
      </div>
      <Choices>
        <Choice name={formatMessage(messages.none)} isSelected={!wallpaper.url} onClick={() => setWallpaper({url: ''})}>
          <span className={styles.none}>
            <FormattedMessage id="zp.wallpaper.none" defaultMessage="None" />
          </span>
        </Choice>
        {known.map(url => {
          // Neither a stored picture nor a data address says anything to a reader, so both get the
          // same general name.
          const name = isStoredPicture(url) || url.startsWith('data:') ? formatMessage(messages.uploaded) : url;
          // The remove button stands beside the choice and not in it, so that its click does not
          // also select the wallpaper. The address is isolated by bdi so that it keeps its own
          // direction in a page written from right to left.
          return (
            <div key={url} className={styles.removable}>
              <Choice
                title={name}
                name={<bdi>{name}</bdi>}
                isSelected={wallpaper.url === url}
                onClick={() => setWallpaper({url})}
              >
                <Thumbnail url={url} />
              </Choice>
              <RemoveButton
                size={14}
                className={styles.remove}
                title={formatMessage(messages.remove)}
                onClick={() => remove(url)}
              />
            </div>
          );
        })}
      </Choices>
    </>
  );
}

function AddWallpaper({onAdd}: {onAdd: (url: string) => void}) {
  const [address, setAddress] = useState('');
  // The name of the last file that failed. Null means none, and the test below is against null so
  // that an empty name would still bring up the message.
  const [refused, setRefused] = useState<string | null>(null);
  const [isReading, setIsReading] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const {formatMessage} = useIntl();
  // The browser checks a field of type url before it sends this event, so an address without a
  // scheme does not get here.
  const submit = (event: FormEvent): void => {
    // Otherwise the browser would send the form and load a page in place of the editor.
    event.preventDefault();
    if (!address.trim()) return;
    onAdd(address.trim());
    setAddress('');
  };
  const upload = async (file: File | undefined): Promise<void> => {
    // There is no file when the chooser was closed without a choice.
    if (!file) return;
    setIsReading(true);
    try {
      onAdd(await keepPicture(file));
      // Only a success takes the message away, so that of an earlier failure stays while the next
      // file is read.
      setRefused(null);
    } catch {
      setRefused(file.name);
    } finally {
      // In both cases, or the upload button would stay disabled after a failure.
      setIsReading(false);
    }
  };
  return (
    <form className={styles.add} onSubmit={submit}>
      <label htmlFor="wallpaper-address">
        <FormattedMessage id="vn.settings.wallpaperUrl" defaultMessage="Image URL" />
      </label>
      <input
        id="wallpaper-address"
        type="url"
        className="field"
        placeholder={formatMessage(messages.placeholder)}
        value={address}
        onChange={event => setAddress(event.target.value)}
      />
      <button className="button button-primary" disabled={!address.trim()}>
        <FormattedMessage id="zp.wallpaper.add" defaultMessage="Add" />
      </button>
      <button type="button" className="button" disabled={isReading} onClick={() => chooser.current!.click()}>
        {isReading ? <Spinner small /> : <Upload size={16} />}
        <FormattedMessage id="vn.settings.wallpaperUpload" defaultMessage="Upload Image" />
      </button>
      <input
        ref={chooser}
        hidden
        type="file"
        accept="image/*"
        onChange={event => {
          // The file is taken from the list before the field is emptied in the same turn; the File
          // object itself remains readable after that.
          void upload(event.target.files?.[0]);
          // So that the same file can be chosen again.
          event.target.value = '';
        }}
      />
      {refused !== null && (
        <p className={`field-message ${settingsStyles.failure}`} role="alert">
          <CircleAlert size={16} />
          <FormattedMessage
            id="vn.settings.noPicture"
            defaultMessage="{file} could not be read as a picture."
            values={{file: refused}}
          />
        </p>
      )}
    </form>
  );
}

/** Empty when the picture cannot be had. */
function Thumbnail({url}: {url: string}) {
  const [address, setAddress] = useState('');
  useEffect(() => {
    // Belongs to this run of the effect. An answer that comes after the url has changed or the
    // thumbnail is gone is dropped, so a slow one cannot replace a newer picture.
    let isShown = true;
    // Promise.resolve accepts a plain address as well as a promise of one.
    void Promise.resolve(addressOf(url)).then(loaded => isShown && setAddress(loaded));
    return () => {
      isShown = false;
    };
  }, [url]);
  // A picture that fails to load empties the address again, which takes the image element away and
  // with it the browser's sign for a broken one.
  return (
    <span className={styles.thumbnail}>
      {address && <img src={address} alt="" draggable={false} onError={() => setAddress('')} />}
    </span>
  );
}
