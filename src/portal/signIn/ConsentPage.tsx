import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import { useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { handledMutation } from '../../server/handled.ts';
import { goIn } from '../../session/signIn/signIn.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import form from '../../ui/fields/shortForm.module.css';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { type PageTable, stayingHere } from '../../ui/navigation.tsx';
import { CompletePortalRegistrationMutation } from '../account.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** `name` is the user's name, as far as the server knows it. */
    portalConsent: PageProps<{ registrationTicket: string; name: string }>;
  }
}

/** New users accept the terms before they get an account. */
export default function ConsentPage({ registrationTicket, name, close }: PageTable['portalConsent']) {
  const [isAccepted, setIsAccepted] = useState(false);

  const register = async () => {
    const isHere = stayingHere();
    try {
      const variables = { registrationTicket, acceptTerms: true };
      const { completePortalRegistration: answer } = await handledMutation(CompletePortalRegistrationMutation, variables);
      if (!isHere()) return;
      if (answer?.token) await goIn(answer.token);
      else await showError(byKey('unknown_error_occurred'));
    } catch (error) {
      dprint('Portal registration failed', error);
    }
  };

  return (
    <PageFrame title={byKey('portal_consent_title')}>
      <div className={form.form}>
        <p>
          <strong>{byKey('portal_consent_intro', name)}</strong>
        </p>
        <p data-testid="portal_consent_terms">{byKey('portal_consent_terms')}</p>
        <FormControlLabel
          data-testid="portal_consent_checkbox"
          control={<Checkbox checked={isAccepted} onChange={(event) => setIsAccepted(event.target.checked)} />}
          label={byKey('portal_consent_accept')}
        />
        <BigMaterialButton
          text={byKey('portal_consent_create')}
          onClick={isAccepted ? register : undefined}
          data-testid="portal_consent_create"
        />
        <Button onClick={() => close()}>{byKey('cancel')}</Button>
      </div>
    </PageFrame>
  );
}
