import { hasTrialDevices } from '../trial.ts';
import { trialCardTerminal } from './trialCardTerminal.ts';

/** The payment app that takes cards on this device. All that goes in and out is JSON text. */
export interface CardTerminal {
  /** Answers when the customer is done, which may take minutes, or never. */
  startPayment(request: { softpos_ecr: string }): Promise<string>;
  /** Answers how the newest transaction ended. */
  lastTransactionInfo(): Promise<string>;
  appStatus(): Promise<string>;
}

/** The shell puts its channel "com.hr.vamo_pu/softpos7pay" here. In a browser there is no terminal, except the one that is only for trying out. */
export const cardTerminal: { find: () => Promise<CardTerminal | undefined> } = {
  find: async () => (hasTrialDevices ? trialCardTerminal : undefined),
};
