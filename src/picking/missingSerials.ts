import { articleByCode, withAnyStock } from '../documents/articlePicker/articleByCode.ts';
import { articleCode } from '../documents/drafts/draftLine.ts';
import { nameWithCode } from '../documents/lists/parts.ts';
import { missingQuantity, serialRules } from '../serialNumbers/serialNumbers.ts';
import { currentUser } from '../session/session.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { open } from '../ui/navigation.tsx';
import type { OpenPicking } from './openPicking.ts';
import { isPicked } from './picking.ts';
import { lacksReceivedSerials, receivedLine, serialsElsewhere } from './receivedSerials.ts';

/**
 * Has the serial numbers entered that received goods lack, or left out, where the document's type wants them. Where a piece was taken back, only the
 * worker knows which one it was. False: they go on picking.
 */
export async function settleSerials({ state, happen, to }: OpenPicking): Promise<boolean> {
  if (!to.adminSerialNumbersAreNotAutomated) return true;
  const received = () => state.getState().draft.items?.flatMap((line) => (isPicked(line) && receivedLine(line)) || []) ?? [];
  const wrong = received().filter((line) => lacksReceivedSerials(line, to));
  const tooMany = wrong.filter(({ serials, entered }) => missingQuantity(serials, { ...entered, decimals: to.quantityDecimalPlaces }) < 0);
  const lacking = wrong.filter((line) => !tooMany.includes(line));
  const names = lacking.map(({ article }) => nameWithCode(article.acName, article.acIdent));
  const areEntered = !!names.length && (await confirm(byKey('received_goods_lack_serial_numbers', names.join('\n'))));
  if (areEntered === undefined) return false;
  for (const line of areEntered ? wrong : tooMany) {
    const taken = serialsElsewhere(state.getState().draft, { id: line.number, code: articleCode(line) ?? '' });
    const rules = { ...serialRules(line, to), taken };
    const complete = await open('serialNumbers', {
      type: to,
      line,
      rules,
      articleWith: (number) => articleByCode(number, { type: withAnyStock(to), company: currentUser()?.companySettings, warehouse: '' }),
      quantity: to.transferEnteredItemQuantityToSerialNumber ? Math.max(0, missingQuantity(line.serials, rules)) : undefined,
    });
    if (!complete) return false;
    happen({ type: 'serials', id: line.number, serials: complete.serials });
  }
  return true;
}
