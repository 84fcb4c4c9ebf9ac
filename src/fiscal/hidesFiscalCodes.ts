/** Companies that pay each other by bank transfer have no fiscal bills. */
const isTransferBetweenCompanies = (fiscalGroup: string | null | undefined, wayOfSale: string | null | undefined) =>
  fiscalGroup === 'T' && wayOfSale === 'Z';

/** Whether a printed document leaves out its fiscal codes. Bills of a company that only tests them are worth nothing. */
export const hidesFiscalCodes = (
  fiscalGroup: string | null | undefined,
  wayOfSale: string | null | undefined,
  isTesting: boolean | null | undefined,
) => isTransferBetweenCompanies(fiscalGroup, wayOfSale) || !!isTesting;
