import {useEffect, useState, type ComponentType, type FunctionComponent, type ReactNode} from 'react';
import {useLatest} from '../hooks/use-latest';

interface Loading {
  /** The code could not be fetched. Without it the failure goes to the next error boundary. */
  onNotLoaded?: (error: unknown) => void;
}

export type LazyComponent<P> = FunctionComponent<P & Loading> & {
  /** Fetches the code ahead of its first use. */
  preload(): Promise<unknown>;
};

/**
 * A component whose code is fetched when it is first shown. It then shows at once: after `lazy`, React would hold it back
 * for up to 300 ms. A failed fetch is made again when the component is next shown.
 */
export function lazyComponent<P extends object>(
  load: () => Promise<{default: ComponentType<P>}>,
  /** Stands in its place until then. */
  meanwhile: ReactNode = null
): LazyComponent<P> {
  let loaded: ComponentType<P> | null = null;
  const preload = async (): Promise<void> => {
    loaded ??= (await load()).default;
  };
  const Component = (props: P & Loading) => {
    const [Content, setContent] = useState(() => loaded);
    const latest = useLatest(props);
    useEffect(() => {
      preload().then(
        () => setContent(() => loaded),
        error => {
          const {onNotLoaded} = latest.current;
          if (onNotLoaded) onNotLoaded(error);
          else
            setContent(() => {
              throw error;
            });
        }
      );
    }, [latest]);
    return Content ? <Content {...props} /> : meanwhile;
  };
  return Object.assign(Component, {preload});
}
