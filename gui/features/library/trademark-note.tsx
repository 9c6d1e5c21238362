/*
 * Renders the translated remark on trademarks that the sprite library shows after its items.
 */
import {FormattedMessage} from 'react-intl';

export const TrademarkNote = () => (
  <FormattedMessage
    id="zp.removedTrademarks"
    defaultMessage="This library has no characters or logos that are trademarks of Scratch."
  />
);
