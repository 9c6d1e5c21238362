/*
 * Measures its text after each render and sets a smaller font size where the text is wider than
 * the parent element. `ResizingMessage` puts a translated message through the same steps, in a
 * `div` that serves as that parent.
 */
import {useLayoutEffect, useRef, type CSSProperties, type ReactNode} from 'react';
import {FormattedMessage, type MessageDescriptor} from 'react-intl';

const SMALLEST = 0.7;

/** Text that becomes smaller, down to seven tenths, where it would not fit its line. */
export function ResizingText({
  children,
  resize = true,
  style
}: {
  children?: ReactNode;
  resize?: boolean;
  style?: CSSProperties;
}) {
  const element = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const span = element.current!;
    // The natural width must be measured, not the one that an earlier pass has shrunk.
    span.style.fontSize = '';
    const room = span.parentElement?.clientWidth ?? 0;
    if (resize && room > 0 && span.scrollWidth > room) {
      // With 80 pixels of room for 100 of text this gives 0.8em; with 50 it stops at 0.7em and the
      // text still overflows.
      span.style.fontSize = `${Math.max(SMALLEST, room / span.scrollWidth)}em`;
    }
  });
  return (
    <span ref={element} style={{display: 'inline-block', ...style}}>
      {children}
    </span>
  );
}

interface ResizingMessageProps extends MessageDescriptor {
  values?: Record<string, ReactNode>;
  className?: string;
  resize?: boolean;
  style?: CSSProperties;
}

export const ResizingMessage = ({className, resize, style, ...message}: ResizingMessageProps) => (
  <div className={className}>
    <ResizingText resize={resize} style={style}>
      <FormattedMessage {...message} />
    </ResizingText>
  </div>
);
