import {useLayoutEffect, useRef, type CSSProperties} from 'react';

/** Shows an element that lives longer than the component. */
export function ElementHost({
  element,
  className,
  style
}: {
  element: HTMLElement;
  className?: string;
  style?: CSSProperties;
}) {
  const host = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    host.current!.append(element);
    return () => element.remove();
  }, [element]);
  return <div ref={host} className={className} style={style} />;
}
