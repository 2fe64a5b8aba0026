/*
 * Draws a still picture of the empty post composer from a saved name, identity type and picture.
 * It holds no state and no handlers, so the same props give the same picture. The saved avatar is
 * only a fallback for one passed in ready-made, and the identity type also decides the wording of
 * the audience pill.
 */
import type { ReactNode } from 'react';
import type { ContextType } from '#core/identity/scope.ts';
import { CachedAvatar } from '#storage/presentation/CachedAvatar.tsx';
import { buttonLook } from '#ui/commands/buttonLook.ts';
import { cx } from '#ui/cx.ts';
import {
  DraftIcon,
  FullEditorIcon,
  ImageIcon,
  MentionIcon,
  PlaceIcon,
  PrivateIcon,
} from '#ui/icons.ts';
import { ComposerContainer } from '../home/HomeLayout.tsx';

/**
 * Just the composer is required; without pictures, avatar or id the component still draws a
 * complete frame.
 */
interface CachedComposerProps {
  /**
   * The type chooses the audience text: a company gets "Solo il team", and anything else, null or
   * a missing type included, gets "Solo io".
   */
  composer: { name: string; contextType?: ContextType | null };
  /**
   * Only the entry "frame:composer" is read here, so the map of the whole page can be passed as it
   * is. Without a map or that entry, CachedAvatar gets no image and has the name and type to go
   * by.
   */
  images?: ReadonlyMap<string, string>;
  /** The live Home shows it too, with the live picture, until its composer is there. */
  avatar?: ReactNode;
  /**
   * Goes to the container. A caller that shows this beside another composer has to choose an id
   * that is not yet on the page.
   */
  id?: string;
}

/**
 * The shared box of the icon buttons. It fixes their size and keeps them from shrinking, so a long
 * name is cut off instead of pushing them out of shape.
 */
const round = 'inline-flex size-11 shrink-0 items-center justify-center';

/** The empty composer to the pixel, with nothing that can be pressed. */
export function CachedComposer(props: CachedComposerProps) {
  // The default id applies only when the prop is undefined.
  const { composer, images, avatar, id = 'cached-vesk-composer' } = props;
  // The inert wrapper keeps focus and clicks out of everything inside it, and aria-hidden keeps it
  // from screen readers, labels included. The container itself lies outside that wrapper. The
  // publish button is disabled but keeps full opacity, so that it does not look faded.
  return (
    <ComposerContainer id={id}>
      <div inert aria-hidden>
        <div className="px-3.5 pt-2 pb-3">
          <div className="ql-composer-head">
            {avatar ?? (
              <CachedAvatar
                name={composer.name}
                image={images?.get('frame:composer')}
                type={composer.contextType}
                size={36}
              />
            )}
            <span className="truncate font-semibold">{composer.name}</span>
            <span
              role="img"
              aria-label="Pubblico da verificare"
              title="Il pubblico sarà disponibile dopo la verifica"
              className="ql-composer-pill shrink-0"
            >
              <PrivateIcon className="size-3.5" />
              {composer.contextType === 'company' ? 'Solo il team' : 'Solo io'}
            </span>
            <button
              type="button"
              disabled
              aria-label="Editor avanzato"
              className={cx(round, '-mr-2.5 ml-auto text-muted')}
            >
              <FullEditorIcon />
            </button>
          </div>
          <textarea
            readOnly
            rows={1}
            tabIndex={-1}
            aria-label="Testo del post"
            placeholder="A cosa stai lavorando?"
            className="ql-composer-text"
          />
          <div className="mt-1 flex">
            <button
              type="button"
              disabled
              aria-label="Aggiungi o modifica luogo"
              className="ql-composer-pill"
            >
              <PlaceIcon className="size-3.5" />
              Aggiungi luogo
            </button>
          </div>
        </div>
        <div className="ql-composer-toolbar">
          <button type="button" disabled aria-label="Aggiungi immagini" className={round}>
            <ImageIcon />
          </button>
          <button type="button" disabled aria-label="Menziona un profilo" className={round}>
            <MentionIcon />
          </button>
          <button
            type="button"
            disabled
            aria-label="Bozze non disponibili nell’anteprima salvata"
            className={cx(round, 'ql-press ml-auto')}
          >
            <DraftIcon />
          </button>
          <button
            type="button"
            disabled
            className={cx(buttonLook({ variant: 'filled', size: 'sm' }), 'disabled:opacity-100')}
          >
            Pubblica
          </button>
        </div>
      </div>
    </ComposerContainer>
  );
}
