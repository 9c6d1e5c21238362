import {useEffect, useState, type ComponentType, type FunctionComponent, type ReactNode} from 'react';

export type LazyComponent<P> = FunctionComponent<P> & {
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
  const Component = (props: P) => {
    const [Content, setContent] = useState(() => loaded);
    useEffect(() => {
      preload().then(
        () => setContent(() => loaded),
        error =>
          setContent(() => {
            throw error;
          })
      );
    }, []);
    return Content ? <Content {...props} /> : meanwhile;
  };
  return Object.assign(Component, {preload});
}
