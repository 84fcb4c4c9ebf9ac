import { BigMaterialButton } from '../buttons.tsx';
import css from './QuantitySteps.module.css';

const steps = [-5, -1, 1, 5] as const;

/** More or less by a tap, for fingers in gloves. Who types goes on to the next field. */
export const QuantitySteps = ({ onStep }: { onStep: (step: number) => unknown }) => (
  <div className={css.steps}>
    {steps.map((step) => (
      <BigMaterialButton
        key={step}
        text={`${step > 0 ? '+' : '−'} ${Math.abs(step)}`}
        color="inherit"
        tabIndex={-1}
        // The focus stays in its field, where Enter saves.
        onMouseDown={(event) => event.preventDefault()}
        data-testid={`quantity-step-${step.toFixed(1)}`}
        onClick={() => onStep(step)}
      />
    ))}
  </div>
);
