/*
 * Shows a sheet with a coloured or plain header, a count and whatever content the parent passes
 * in. The parent decides whether it is open and for which metric, while the sheet remembers the
 * metric last shown and whether it fills the screen. Everything in the header is read from that
 * memory rather than from the props, so it stays the same while the sheet closes.
 */
import { counted } from '#core/display/format.ts';
import { type ReactNode, useState } from 'react';
import { isCount } from '#core/data/guards.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { CloseIcon, EnlargeIcon, PeopleIcon, RadarIcon, ShrinkIcon, StarIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';

/**
 * `nouns` holds the singular and then the plural for the count. The keys are also the values that
 * the `metric` prop accepts.
 */
const metrics = {
  connections: {
    icon: PeopleIcon,
    title: 'Collegamenti',
    text: 'Le persone e le aziende della tua rete professionale.',
    nouns: ['collegamento', 'collegamenti'],
  },
  radar: {
    icon: RadarIcon,
    title: 'Interesse professionale',
    text: 'Chi segue il tuo profilo, secondo la visibilità scelta.',
    nouns: ['interesse', 'interessi'],
  },
  reviews: {
    icon: StarIcon,
    title: 'Recensioni',
    text: 'Le esperienze professionali condivise con te.',
    nouns: ['recensione', 'recensioni'],
  },
} as const;

interface ProfileNetworkSheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  metric?: keyof typeof metrics;
  /**
   * Null or undefined shows no chip.
   */
  count?: number | null;
  /**
   * Without it the button for managing the network is left out.
   */
  onManage?: () => void;
  description?: string;
  children?: ReactNode;
}

/** What lies behind one of a profile's counters. */
export function ProfileNetworkSheet(props: ProfileNetworkSheetProps) {
  const { open, onOpenChange, metric = 'connections', count, onManage, children } = props;
  // A closing sheet keeps its metric; one that opens or changes it starts collapsed.
  const [shown, setShown] = useState({ open, metric, isExpanded: false });
  // State is set during rendering, so React renders again at once, before the old header can
  // appear. Each branch makes its own condition false, which ends the repetition. With the sheet
  // open on `connections` and expanded, a change to `radar` stores `radar` and collapses it;
  // closing changes `open` alone.
  if (open && (!shown.open || metric !== shown.metric))
    setShown({ open, metric, isExpanded: false });
  else if (!open && shown.open) setShown({ ...shown, open });

  const { isExpanded } = shown;
  const { icon: Icon, title, text, nouns } = metrics[shown.metric];
  // A description from the parent wins, even an empty one; only a missing one falls back to the
  // text of the metric.
  const description = props.description ?? text;
  const close = () => onOpenChange(false);
  // Title and description are hidden from screen readers here because the sheet receives both as
  // props too. The row below them disappears when it has neither button nor chip.
  const header = (
    <header
      className={cx(
        'flex shrink-0 flex-col border-b border-line pr-1.5 pb-3 pl-4',
        isExpanded ? 'pt-[calc(var(--quillorant-safe-top)+6px)]' : 'pt-1.5',
        shown.metric === 'radar' && 'dark bg-sky-tint text-text',
      )}
    >
      <div className="flex items-center">
        <p aria-hidden className="flex grow items-center gap-2 text-lg font-semibold">
          <Icon className="shrink-0 text-accent" />
          {title}
        </p>
        <IconButton
          icon={isExpanded ? ShrinkIcon : EnlargeIcon}
          label={isExpanded ? 'Riduci modale' : 'Espandi a tutto schermo'}
          onClick={() => setShown({ ...shown, isExpanded: !isExpanded })}
        />
        <IconButton icon={CloseIcon} label="Chiudi" onClick={close} />
      </div>
      <p aria-hidden className="pr-2.5 text-muted">
        {description}
      </p>
      <div className="mt-3 flex items-center pr-2.5 empty:hidden">
        {onManage && (
          <Button size="sm" onClick={onManage}>
            Gestisci rete
          </Button>
        )}
        {isCount(count) && (
          <Chip tone="sky" className="ml-auto">
            {counted(count, nouns[0], nouns[1])}
          </Chip>
        )}
      </div>
    </header>
  );
  // The content is mounted only while `open` is true, so closing drops its state at once. When
  // expanded, the inline style sets the full height of the screen.
  return (
    <Sheet
      {...{ open, title, description, header }}
      onClose={close}
      handle={false}
      flush
      height={68}
      data-expanded={isExpanded}
      style={isExpanded ? { height: '100dvh', borderRadius: 0 } : undefined}
    >
      {open && children}
    </Sheet>
  );
}
