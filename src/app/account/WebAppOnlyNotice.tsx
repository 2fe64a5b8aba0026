/*
 * Greets a browser visitor who cannot use the whole application here, and points to the two
 * stores. Somebody who is signed in also gets a button to leave, and an error box if leaving
 * fails. The store tiles take their addresses from the product constants, and the tile itself
 * deals with an empty one.
 */
import { useState } from 'react';
import { appStoreUrl, playStoreUrl, productName, productSlogan } from '#core/release/product.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { AppIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { StoreTile } from './StoreTile.tsx';
import { WelcomePage } from './WelcomePage.tsx';

/** In a browser the whole application is open to few; public profiles are open to all. */
export function WebAppOnlyNotice({
  onLogout,
}: {
  /** Null when nobody is signed in. */
  onLogout: (() => Promise<boolean | undefined> | undefined) | null;
}) {
  // Both flags live in one object, so an attempt starts and ends in a single update and an old
  // failure disappears as soon as a new attempt begins.
  const [{ busy, failed }, setState] = useState({ busy: false, failed: false });

  // Stays busy until the callback has answered, which keeps the button's text on "Uscita…"
  // meanwhile.
  async function signOut() {
    setState({ busy: true, failed: false });
    const done = await onLogout?.();
    // Only an explicit `false` is a failure. `undefined`, which the type allows both as the return
    // value and as the answer, ends the attempt without a message.
    setState({ busy: false, failed: done === false });
  }

  return (
    <WelcomePage>
      <div className="flex flex-col items-center gap-4 text-center">
        <span
          aria-hidden
          className="flex size-16 items-center justify-center rounded-xl bg-accent text-2xl font-bold text-on-accent"
        >
          {productName[0]}
        </span>
        <p className="text-xs font-semibold tracking-widest text-accent uppercase">{productName}</p>
        <h1 className="text-2xl font-bold text-balance">{productSlogan}</h1>
        <p className="text-pretty text-muted">
          L’esperienza completa Quillorant è progettata per l’app. I profili professionali pubblici
          restano consultabili dal web tramite il loro link diretto.
        </p>
        {onLogout && (
          <Button busy={busy} onClick={() => void signOut()}>
            {busy ? 'Uscita…' : 'Esci'}
          </Button>
        )}
        {failed && <ErrorBox>Uscita non riuscita. Riprova.</ErrorBox>}
      </div>
      <div className="flex flex-col gap-2">
        <StoreTile
          href={appStoreUrl}
          icon={AppIcon}
          title="App Store"
          subtitle="Scarica per iPhone"
        />
        <StoreTile
          href={playStoreUrl}
          icon={AppIcon}
          title="Google Play"
          subtitle="Scarica per Android"
        />
      </div>
      <Note>
        Durante lo sviluppo gli accessi web completi restano disponibili esclusivamente agli account
        admin/developer autorizzati.
      </Note>
    </WelcomePage>
  );
}
