import { Suspense, useState } from 'react';
import { Button, type ButtonProps } from '#ui/commands/Button.tsx';
import { TestIcon } from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { PracticalTestsBinding } from './usePracticalTests.ts';

const PracticalTestsSheet = lazyOverlay(() => import('./PracticalTestsSheet.tsx'));

export interface PracticalTestsDialogProps extends PracticalTestsBinding {
  workerName?: string;
  /** Declared by the worker. Only a test of one of them can back it later. */
  skills?: readonly string[];
  /** The person's own worker profile, also while they act for a company. */
  ownWorkerId?: string | undefined;
  label?: string;
  /** False while the page around it takes no commands. */
  canOpen?: boolean;
  trigger?: Pick<ButtonProps, 'variant' | 'size' | 'className'>;
  /** Called once when the sheet closes after a confirmed command. */
  onChanged?(): void;
}

/** A button, and the sheet in which both sides work on practical tests. */
export function PracticalTestsDialog(props: PracticalTestsDialogProps) {
  const { label = 'Apri prove pratiche', canOpen = true, trigger, onChanged, ...sheet } = props;
  const [isOpen, setOpen] = useState(Boolean(props.initialTestId));
  const [hasChanged, setChanged] = useState(false);

  function close(): void {
    setOpen(false);
    setChanged(false);
    if (hasChanged) onChanged?.();
  }

  return (
    <>
      <Button
        icon={TestIcon}
        {...trigger}
        disabled={!props.scope.isReady || !canOpen}
        onClick={() => setOpen(true)}
      >
        {label}
      </Button>
      {isOpen && props.active !== false && (
        <Suspense>
          <PracticalTestsSheet
            {...sheet}
            open
            onClose={close}
            onConfirmed={() => setChanged(true)}
          />
        </Suspense>
      )}
    </>
  );
}
