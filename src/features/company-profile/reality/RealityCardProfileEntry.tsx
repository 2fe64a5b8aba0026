/*
 * Shows a company's card as a button with its publication label, and opens the full statement in a
 * sheet. Whether the sheet is open is the only state kept here; card, audience and agreement
 * content come from the parent. The edit button appears just when `onManage` is given, which makes
 * the same entry fit both the company and its visitors.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { EditIcon, NextIcon, SecurityIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { RealityCardView } from './RealityCardView.tsx';
import {
  publicationLabel,
  realityAnchor,
  type RealityCardPayload,
} from './realityLabels.records.ts';

interface EntryProps {
  /**
   * Goes whole to the sheet's view; the entry itself reads only `card`, and draws nothing when
   * there is none.
   */
  payload: RealityCardPayload;
  /** Opens the company's editor. */
  onManage?: () => void;
  /** The audience of the section, which only the company knows. */
  sectionVisibility?: string;
  /**
   * Placed under the button and outside the sheet, so it is visible without opening anything. Its
   * wrapper is left out when nothing is given.
   */
  ccnlContent?: ReactNode;
  /** For a page that stays open to taps when it must not act. Ours are inert then. */
  isCurrent?: () => boolean;
}

/** The Ririzud Izad among a company's cards: its state, and the way into the whole statement. */
export function RealityCardProfileEntry(props: EntryProps) {
  // `isCurrent` is called at each tap, not while rendering, so its answer is fresh when it
  // matters. Without one, taps always act. It guards editing and opening; closing the sheet works
  // regardless.
  const { payload, onManage, sectionVisibility, ccnlContent, isCurrent = () => true } = props;
  // Must stay above the early return: React needs the same hooks on each render, also when the
  // card comes or goes.
  const [isOpen, setOpen] = useState(false);
  const { card } = payload;
  if (!card) return null;
  // The label depends on the card and on the section's audience, because a published card can sit
  // in a private section. The amber note below covers that case; without `sectionVisibility` it
  // does not appear.
  const { label, tone } = publicationLabel(card, sectionVisibility);
  return (
    <SectionCard
      id={realityAnchor}
      className="ql-company-anchor"
      icon={SecurityIcon}
      title="Company Ririzud Izad"
      action={
        onManage && (
          <Button size="sm" icon={EditIcon} onClick={() => isCurrent() && onManage()}>
            Modifica
          </Button>
        )
      }
    >
      <button
        type="button"
        aria-haspopup="dialog"
        onClick={() => isCurrent() && setOpen(true)}
        className="ql-press flex items-center gap-3 rounded-md bg-sky-tint p-4 text-left"
      >
        <span className="flex grow flex-col items-start gap-1">
          <StatusPill tone={tone} className="mb-1">
            {label}
          </StatusPill>
          <span className="text-base font-semibold">Come si lavora davvero qui</span>
          <span className="text-sky-ink">
            Condizioni, selezione, CCNL e impegni dichiarati dall’azienda.
          </span>
        </span>
        <NextIcon className="shrink-0 text-sky-ink" />
      </button>
      {card.publication_status === 'published' && sectionVisibility === 'private' && (
        <Note tone="amber">
          La scheda è salvata, ma la sezione non è ancora pubblicata nella vetrina. Per mostrarla
          agli altri, scegli Pubblicazione → Ririzud Izad.
        </Note>
      )}
      {ccnlContent && <div className="mt-1">{ccnlContent}</div>}
      <Sheet
        flush
        height={90}
        open={isOpen}
        onClose={() => setOpen(false)}
        title="Condizioni e impegni"
        description="Informazioni dichiarate dall’azienda. I dati verificati restano indicati separatamente."
      >
        <RealityCardView payload={payload} />
      </Sheet>
    </SectionCard>
  );
}
