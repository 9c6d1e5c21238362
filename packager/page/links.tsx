import {Fragment, type ReactNode} from 'react';

export interface Link {
  text: string;
  href: string;
  newTab?: boolean;
}

/** Opened windows learn nothing of this page. */
export const TextLink = ({text, href, newTab}: Link) => (
  <a href={href} {...(newTab && {target: '_blank', rel: 'noopener noreferrer'})}>
    {text}
  </a>
);

/** A text in which links stand in the places of "{name}". */
export function MessageWithLinks({message, values}: {message: string; values: Record<string, Link>}): ReactNode {
  return message.split(/(\{\w+\})/).map((piece, i) => {
    if (i % 2 === 0) return piece;
    const name = piece.slice(1, -1);
    if (Object.hasOwn(values, name)) return <TextLink key={name} {...values[name]} />;
    console.warn('Missing placeholder', name);
    return <Fragment key={name}>???{piece}</Fragment>;
  });
}
