/*
 * Lets a person keep a post or drop it again. SaveSwitch settles which post and which service a
 * save concerns, then leaves the sending to FlagSwitch with the flag `saves` and the texts from
 * here. The state comes back through the render function given as children, so other controls can
 * share the behaviour and draw themselves; SaveButton is the plain bookmark icon.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { SaveIcon } from '#ui/icons.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { subjectOf } from '../card/card.records.ts';
import { legacyPostService } from '../feed/feedQueries.adapter.ts';
import type { PostVisit } from '../services/postVisit.records.ts';
import { FlagSwitch, type FlagState } from './FlagSwitch.tsx';
import { saves } from './postFlags.adapter.ts';

interface SaveButtonProps {
  post: PostRecord;
  service?: PostService;
  visit?: PostVisit | null;
}

const texts = {
  unknown: 'Stato salvataggio non disponibile',
  failed: 'Errore',
  repeat: 'Riprova lo stesso salvataggio',
};
const tellDone = (saved: boolean) => toast(saved ? 'Salvato' : 'Rimosso dai salvati');

/**
 * Names what a press will do, not how the post stands; the latter is told by aria-pressed.
 */
export const saveLabel = ({ isOn }: FlagState) => (isOn ? 'Rimuovi dai salvati' : 'Salva post');

/** Behind every control that saves a post. */
export function SaveSwitch(props: SaveButtonProps & { children(state: FlagState): ReactNode }) {
  // A service given outright wins over the visit's, and the legacy one steps in only when both are
  // undefined.
  const { visit, service = visit?.service ?? legacyPostService, children } = props;
  // A profile lets its visitors keep what stands on it, by its own id.
  const post = visit ? props.post : subjectOf(props.post);
  return (
    <FlagSwitch flag={saves} {...{ post, service, visit, texts }} onDone={tellDone}>
      {children}
    </FlagSwitch>
  );
}

export function SaveButton(props: SaveButtonProps) {
  return <SaveSwitch {...props}>{(state) => <SaveControl {...state} />}</SaveSwitch>;
}

function SaveControl(state: FlagState) {
  // Only aria-disabled is set, so the button keeps its focus while it rests, and a press then
  // still calls toggle.
  return (
    <button
      type="button"
      aria-label={saveLabel(state)}
      title={saveLabel(state)}
      aria-pressed={state.isOn}
      aria-disabled={state.isResting}
      className={cx('ql-press ql-post-tool active:scale-85', state.isOn && 'text-accent')}
      onClick={state.toggle}
    >
      <SaveIcon className={cx(state.isOn && 'fill-current')} />
    </button>
  );
}
