/*
 * Lays out the surfaces that pages are built from, such as headers, cards, tiles, pictures and
 * notes, with fixed Italian texts and numbers. It keeps no state, and its buttons carry no
 * handlers. Where tiles and notes have optional parts, some samples pass them and others leave
 * them out, so both looks can be compared. The sample picture comes from the gallery's shared
 * samples, which keeps it independent of the network.
 */
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { formatNumber } from '#core/display/format.ts';
import { AgendaIcon, DocumentIcon, JobsIcon, ShowIcon } from '../icons.ts';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { EmptyNote } from '#ui/states/EmptyNote.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { Picture } from '#ui/surfaces/Picture.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import { picture } from './samples.ts';

/**
 * `Counters` takes tuples of a label, a number and, if wanted, a tone: one of the three here is
 * amber, and the last is 0, so that a zero is seen too. The values for `StatTile` are passed ready
 * to show: 1500 goes through `formatNumber` first, while 248, 92% and the dash are written out as
 * text.
 */
export function Surfaces() {
  // The grids of tiles match their contents from the `sm` width up, with four and three columns.
  // Below it both have two, so the third action tile stands alone in its row. Of the two pictures,
  // the first is embedded data, while the second is a path the browser has to request, so its look
  // depends on the answer.
  return (
    <>
      <PageHeader
        eyebrow="Area Lavoro"
        title="I miei accordi"
        text="Termini condivisi, conferme e dichiarazioni del lavoro."
        refresh={{ label: 'Aggiorna accordi' }}
      />
      <Card className="flex flex-col gap-3">
        <SectionHeading
          level={3}
          text="Aggiornato tre giorni fa"
          action={<Button size="sm">Modifica</Button>}
        >
          Esperienza
        </SectionHeading>
        <p>
          Progetto attrezzature di montaggio per linee di confezionamento: dal primo schizzo fino al
          collaudo insieme a chi le usa.
        </p>
        <Counters
          className="grid-cols-3"
          items={[
            ['Pubbliche', 4],
            ['Da approvare', 1, 'amber'],
            ['Da scrivere', 0],
          ]}
        />
      </Card>
      <SectionCard
        icon={JobsIcon}
        eyebrow="Percorso"
        title="Esperienze"
        text="Ruoli, collaborazioni e risultati"
        action={<Button size="sm">Modifica</Button>}
      >
        <EmptyNote action={<Button size="sm">Aggiungi esperienza</Button>}>
          Non hai ancora indicato esperienze.
        </EmptyNote>
      </SectionCard>
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
        <StatTile
          icon={ShowIcon}
          label="Visite"
          value={formatNumber(1500)}
          note="Ultimi 30 giorni"
        />
        <StatTile label="Collegamenti" value="248" to="/rete" />
        <StatTile label="Risposte" value="92%" />
        <StatTile label="Valutazione" value="—" />
      </div>
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
        <ActionTile
          icon={JobsIcon}
          title="Annunci"
          text="Cerca e salva"
          badge={<CountBadge count={4} />}
        />
        <ActionTile icon={AgendaIcon} tone="green" title="Agenda" text="Oggi: due incontri" />
        <ActionTile icon={DocumentIcon} tone="violet" title="Curriculum" text="Crea e condividi" />
      </div>
      <div className="grid grid-cols-2 gap-3">
        <Picture src={picture} alt="Montagne" className="rounded-lg" />
        <Picture src="/nessuna.png" alt="Montagne" className="rounded-lg" />
      </div>
      <Note tone="sky" title="Il tuo profilo è quasi completo">
        Aggiungi una foto per farti riconoscere.
      </Note>
      <Note tone="green">Candidatura inviata.</Note>
      <Note
        tone="amber"
        actions={
          <Button size="sm" variant="outline">
            Verifica ora
          </Button>
        }
      >
        L’indirizzo email non è ancora verificato.
      </Note>
      <Note>Questa conversazione è in sola lettura.</Note>
    </>
  );
}
