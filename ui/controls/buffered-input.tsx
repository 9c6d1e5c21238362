import {useState, type ComponentType, type InputHTMLAttributes} from 'react';
import {withUsualSigns} from '../../common/full-width';

type Value = string | number;
export type BufferedInputProps<P, V extends Value> = Omit<
  P,
  'value' | 'onChange' | 'onBlur' | 'onKeyPress' | 'onSubmit'
> & {value?: V; onSubmit: (value: V) => void};

/** Keeps what the user types to itself until Enter, or until the field loses the focus. */
export function BufferedInputHOC<P extends InputHTMLAttributes<HTMLInputElement>>(Input: ComponentType<P>) {
  return function Buffered<V extends Value>({value, onSubmit, ...others}: BufferedInputProps<P, V>) {
    const [buffer, setBuffer] = useState<string | null>(null);
    const commit = ({badInput}: ValidityState): void => {
      const isNumber = typeof value === 'number';
      const typed = isNumber && buffer !== null ? Number(withUsualSigns(buffer)) : buffer;
      // A number field gives an empty text for what is no number.
      if (typed !== null && !Number.isNaN(typed) && !badInput) onSubmit(typed as V);
      setBuffer(null);
    };
    return (
      <Input
        {...(others as unknown as P)}
        value={buffer ?? value ?? ''}
        onChange={event => setBuffer(event.target.value)}
        onBlur={event => commit(event.target.validity)}
        onKeyDown={event => {
          // Leaving the field commits.
          if (event.key === 'Enter' && !event.nativeEvent.isComposing) event.currentTarget.blur();
        }}
      />
    );
  };
}

export const BufferedInput = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);
