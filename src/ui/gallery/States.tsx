/*
 * Shows the waiting, empty, failed and offline states one below the other with fixed Italian
 * texts, so that they can be looked at without being provoked. Nothing is fetched here, and the
 * retry handlers are empty functions. The single piece of state decides whether the full-screen
 * wait is open: the button near the end sets it, and the overlay's `onClose` clears it again.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { FullScreen } from '#ui/overlays/FullScreen.tsx';
import { MessagesIcon, OfflineIcon } from '../icons.ts';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';

export function States() {
  // Begins as false, so the samples are in view first. `StatusScreen` gets no handler, which
  // leaves `onClose` as the one way back.
  const [waiting, setWaiting] = useState(false);
  // `Loading` appears with skeletons as children and again with none, and `ErrorBox` twice with
  // the same text, so that `busy` is the one difference.
  return (
    <>
      <Card>
        <Loading label="Caricamento post" className="flex flex-col gap-3">
          <div className="flex items-center gap-3">
            <Skeleton round className="size-10" />
            <div className="flex flex-col gap-2">
              <Skeleton className="h-3.5 w-36" />
              <Skeleton className="h-3 w-24" />
            </div>
          </div>
          <Skeleton className="h-3.5" />
          <Skeleton className="h-3.5 w-3/4" />
          <Skeleton className="aspect-video rounded-md" />
        </Loading>
      </Card>
      <Card>
        <Empty
          icon={MessagesIcon}
          title="Nessuna conversazione"
          text="Le conversazioni con lavoratori e aziende appariranno qui."
          action={<Button variant="filled">Trova persone</Button>}
        />
      </Card>
      <ErrorBox onRetry={() => {}}>Impossibile leggere gli annunci.</ErrorBox>
      <ErrorBox onRetry={() => {}} busy>
        Impossibile leggere gli annunci.
      </ErrorBox>
      <CommandNotice onRetry={() => {}}>Salvataggio non confermato.</CommandNotice>
      <Note icon={OfflineIcon}>Sei offline. Riprova quando torni online.</Note>
      <Loading />
      <Button className="self-center" onClick={() => setWaiting(true)}>
        Schermata di attesa
      </Button>
      <FullScreen open={waiting} onClose={() => setWaiting(false)} title="Attesa" flush>
        <StatusScreen>Verifica accesso…</StatusScreen>
      </FullScreen>
    </>
  );
}
