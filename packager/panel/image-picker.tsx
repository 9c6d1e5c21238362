/*
 * Lets the user choose an image file and shows it at the sizes asked for, through an object URL
 * that lives as long as the file is shown.
 */
import {Image} from 'lucide-react';
import {useEffect, useMemo} from 'react';
import {FileBox} from '../page/file-box';
import styles from './image-picker.module.css';

interface ImagePickerProps {
  file: File | null;
  onChange: (file: File | null) => void;
  /** Widths in which the image is shown; else in its own, as far as there is room. */
  sizes?: readonly number[];
}

export function ImagePicker({file, onChange, sizes}: ImagePickerProps) {
  const url = useObjectUrl(file);
  return (
    <FileBox
      file={file}
      onChange={onChange}
      accept="image/*"
      icon={Image}
      previews={
        url && (
          <span className={styles.previews}>
            {sizes?.map(size => <img key={size} src={url} alt="" width={size} height={size} />) ?? (
              <img src={url} alt="" />
            )}
          </span>
        )
      }
    />
  );
}

/**
 * The URL is made once per file, not on each render. The cleanup revokes it when another file
 * replaces it or the component goes; otherwise the browser would keep the file's data reachable.
 */
function useObjectUrl(file: File | null): string | null {
  const url = useMemo(() => file && URL.createObjectURL(file), [file]);
  useEffect(
    () => () => {
      if (url) URL.revokeObjectURL(url);
    },
    [url]
  );
  return url;
}
