import '../../ui/styles/page';
import {createRoot} from 'react-dom/client';
import type {EditorProps} from '../base/editor-props';
import {Editor} from '../page/root';

/** The editor as a page of somebody else's would show it. */
export function showEditor(props: EditorProps): void {
  const place = document.createElement('div');
  place.id = 'app';
  document.body.append(place);
  createRoot(place).render(<Editor {...props} />);
}
