/*
 * Renders a button that opens the signals dialog, provided there is a service to ask. The source
 * is narrowed before it reaches the dialog, and the open state lives under a key built from who
 * looks at what.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { RadarIcon, SendIcon } from '#ui/icons.ts';
import { shortPathLabels } from '../radar/radarLabels.records.ts';
import { viewerKey } from '../radar/radarRuntime.records.ts';
import { radarFocusIdentity } from '../radar/radarWorker.records.ts';
import RadarSignalsDialog from './RadarSignalsDialog.tsx';
import { opportunityTarget } from './signal.records.ts';
import type { SignalsService } from './signalCommands.records.ts';
import type { RadarSignalsInput } from './useRadarSignals.ts';

type ButtonProps = Omit<RadarSignalsInput, 'open'>;
type OpenerProps = Omit<ButtonProps, 'service'> & { service: SignalsService | null | undefined };

export function RadarSignalsOpener({ service, ...props }: OpenerProps) {
  if (!service) return null;
  // The Radar compares with revisions of any length; a signal can name only short ones.
  const source = props.source && opportunityTarget(props.source) ? props.source : null;
  // When the viewer, path, talent or source changes, the key differs and React mounts the button
  // afresh. The dialog is then closed and its draft gone, so a choice made for one talent does not
  // carry over to another.
  const key = [viewerKey(props), props.path, props.workerId, radarFocusIdentity(source)];
  return <RadarSignalsButton key={JSON.stringify(key)} {...props} {...{ service, source }} />;
}

function RadarSignalsButton(props: ButtonProps) {
  const [open, setOpen] = useState(false);
  const { workerId, path } = props;
  return (
    <>
      <Button
        variant={workerId ? 'filled' : 'outline'}
        icon={workerId ? SendIcon : RadarIcon}
        onClick={() => setOpen(true)}
      >
        {workerId ? 'Invia o rivedi segnali' : `Apri segnali Radar · ${shortPathLabels[path]}`}
      </Button>
      <RadarSignalsDialog {...props} open={open} onOpenChange={setOpen} />
    </>
  );
}
