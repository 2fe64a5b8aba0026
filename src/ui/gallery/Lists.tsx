/*
 * Shows rows that can be swiped, plain rows, foldable answers, a pager and two buttons to load
 * more. The states here hold the open row, the current page and whether loading is under way; the
 * pieces report a change and get the new value back. The commands of the rows just answer with a
 * toast, and the list of people stays as it is.
 */
import { useState } from 'react';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import {
  ArchiveIcon,
  DeleteIcon,
  HelpIcon,
  PrivateIcon,
  SignOutIcon,
  SuccessIcon,
} from '../icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Pager } from '#ui/lists/Pager.tsx';
import { SwipeRow } from '#ui/lists/SwipeRow.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { people } from './samples.ts';

/**
 * A person's name is both the key of a row and its identity in `open`, so no two samples may share
 * one. The first row ends in a badge, the others in a time, to show both kinds of ending.
 */
export function Lists() {
  // Page 2 of 7, so that there is a way back as well as forward.
  const [page, setPage] = useState(2);
  const [busy, setBusy] = useState(false);
  // One name for the whole list, not a flag in every row, so at most one row is open. With the
  // first open, a swipe on the second stores the second's name, and the first gets `open` false at
  // the same render. Null means that all are closed.
  const [open, setOpen] = useState<string | null>(null);
  return (
    <>
      <Card list>
        {people.map(({ name, text, online }, index) => (
          <SwipeRow
            key={name}
            open={open === name}
            onOpenChange={(next) => setOpen(next ? name : null)}
            start={[
              { icon: SuccessIcon, label: 'Letta', onPress: () => toast('Segnata come letta') },
            ]}
            end={[
              { icon: ArchiveIcon, label: 'Archivia', onPress: () => toast('Archiviata') },
              {
                icon: DeleteIcon,
                label: 'Elimina',
                tone: 'red',
                // Neither removes the row nor touches `open`: closing it again is up to the row,
                // through `onOpenChange`.
                onPress: () => toast('Eliminata'),
              },
            ]}
          >
            <ListRow
              start={<Avatar name={name} size={54} online={online} />}
              title={name}
              text={text}
              end={index === 0 ? <CountBadge count={2} /> : '12:40'}
              onClick={() => toast(name)}
            />
          </SwipeRow>
        ))}
      </Card>
      <Card list>
        <ListRow start={<PrivateIcon />} title="Privacy" text="Chi può vedere cosa" to="/privacy" />
        <ListRow start={<HelpIcon />} title="Aiuto" href="https://example.org" />
        <ListRow start={<SignOutIcon />} title="Esci" tone="red" onClick={() => {}} />
      </Card>
      <Card list>
        <Disclosure title="Come funziona la verifica?" open>
          Carichi un documento, lo controlliamo e ti avvisiamo. Di solito basta un giorno.
        </Disclosure>
        <Disclosure title="Posso cambiare azienda?" text="Riguarda chi gestisce più profili">
          Sì, dal menu “Profilo attivo”.
        </Disclosure>
      </Card>
      <Pager page={page} pages={7} onPageChange={setPage} />
      <LoadMore
        busy={busy}
        onLoad={() => {
          // Busy goes on before the wait begins, so the button shows it from the next render.
          setBusy(true);
          // A wait of 1.5 seconds in place of a request. No posts are added; the button just
          // becomes ready again.
          setTimeout(() => setBusy(false), 1500);
        }}
      >
        Carica altri 20 post
      </LoadMore>
      <LoadMore failed onLoad={() => {}} />
    </>
  );
}
