import {createElement, useEffect, useState, type ComponentType} from 'react';

/**
 * A component whose code loads when it is first shown. It then shows at once: after `lazy`, React would hold it back
 * for up to 300 ms.
 */
export function lazily(load: () => Promise<{default: ComponentType}>): ComponentType {
  let loaded: ComponentType | null = null;
  return function Lazily() {
    const [Content, setContent] = useState(() => loaded);
    useEffect(() => {
      load().then(module => {
        loaded = module.default;
        setContent(() => loaded);
      }, error => setContent(() => {
        throw error;
      }));
    }, []);
    return Content && createElement(Content);
  };
}
