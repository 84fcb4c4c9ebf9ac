/** The ends of a payment among which the person at the trial terminal chooses. */
const choices = {
  approve: 'Approve',
  decline: 'Decline',
  abort: 'Customer cancels',
  refuseToken: 'Refuse the token',
  staySilent: 'Charge and stay silent',
};

const transactions = '/api/card-terminal/transactions';

/** A card terminal on the screen. What it charges, the development server keeps: see `transactions` there. */
export const trialCardTerminal = {
  async startPayment({ softpos_ecr: request }: { softpos_ecr: string }): Promise<string> {
    const choice = await ask(request);
    const answer = await fetch(`${transactions}?choice=${choice}`, { method: 'POST', body: request });
    return choice === 'staySilent' ? new Promise(() => {}) : answer.text();
  },

  async lastTransactionInfo(): Promise<string> {
    const all: unknown[] = await (await fetch(transactions)).json();
    return JSON.stringify(all.at(-1) ?? {});
  },

  appStatus: async () => JSON.stringify({ status: 'ready' }),
};

/** Plain elements: the terminal is another app, which knows nothing of ours. */
function ask(request: string): Promise<string> {
  const { transactionType, transactionAmount } = JSON.parse(request);
  const dialog = document.createElement('dialog');
  dialog.style.cssText = 'display: grid; gap: 12px; width: min(300px, 90vw); padding: 24px; border-radius: 16px; font: 16px sans-serif';
  const title = document.createElement('strong');
  title.textContent = `Trial terminal: ${transactionType === 3 ? 'refund' : 'payment'} of ${(transactionAmount / 100).toFixed(2)} EUR`;
  dialog.append(title);
  return new Promise((resolve) => {
    for (const [choice, label] of Object.entries(choices)) {
      const button = document.createElement('button');
      button.textContent = label;
      button.dataset.testid = `terminal_${choice}`;
      button.style.cssText = 'min-height: 48px; font: inherit';
      button.onclick = () => {
        dialog.remove();
        resolve(choice);
      };
      dialog.append(button);
    }
    dialog.oncancel = (event) => event.preventDefault();
    document.body.append(dialog);
    dialog.showModal();
  });
}
