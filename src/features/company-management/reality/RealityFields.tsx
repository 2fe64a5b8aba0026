/*
 * Lays out the input groups of the card's form, from audience and work modes down to the final
 * note. Values come from the kept form and go back to it as patches, through `change` or the
 * handlers that `form.field` supplies. Small helpers tie each kind of input to its limits, options
 * and suggestions, so that the markup carries little more than wording. Nothing is checked or sent
 * from here; what blocks publishing arrives as `missing` and is shown beside the group concerned.
 */
import type { ReactNode } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { LinesField } from '#ui/forms/LinesField.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import type { KeptFormState } from '#ui/forms/useKeptForm.ts';
import { PrivateIcon } from '#ui/icons.ts';
import { Options } from '../section/SectionFrame.tsx';
import type { MissingToPublish } from './reality.records.ts';
import {
  candidateCommitments,
  commitmentKeys,
  realityAudiences,
  realityLimits,
  realityOptions,
  realitySuggestions,
  type RealityValues,
  withSentence,
} from './realityForm.records.ts';
import {
  EditorSectionCard,
  MissingLine,
  OptionToggleGroup,
  SuggestionChips,
  type ToggledField,
} from './RealityWidgets.tsx';

interface RealityFieldsProps {
  /**
   * Lists of codes stay arrays in these values, while selection stages, benefits and the number of
   * days are held as text until the form is turned into a card.
   */
  form: KeptFormState<RealityValues>;
  /**
   * Reaches the inputs through the two fieldsets below, not one by one: a disabled fieldset
   * disables the native controls inside it.
   */
  disabled: boolean;
  /** Has its own rights and commands, so it stands outside the disabled groups. */
  ccnlContent: ReactNode;
  /** What kept the card from being published. */
  missing: MissingToPublish;
}

export function RealityFields({ form, disabled, ccnlContent, missing }: RealityFieldsProps) {
  const { values } = form;
  // OptionToggleGroup is memoised and compares its props by identity, so it needs the same
  // `change` at each render. A fresh arrow function here would render the chips again at every
  // keystroke in a text field.
  const { change } = useStable({ change: form.change });
  // `missing` is passed on as a plain string or undefined, not as the whole object, so that a new
  // but equal object does not defeat the memo. Only these two toggled fields can keep a card from
  // being published; the third reason, the agreement, belongs to the block between the fieldsets.
  const toggles = (name: ToggledField, label: string, description: string) => (
    <OptionToggleGroup
      {...{ name, label, description }}
      missing={name === 'work_modes' || name === 'contract_types' ? missing[name] : undefined}
      selected={values[name]}
      onChange={change}
    />
  );
  // The limit is the same 2000 that `hasRefusedField` tests. It stands after the spread of
  // `form.field`, so it prevails over a `maxLength` that might come from there.
  const prose = (name: Parameters<typeof form.field>[0]) => ({
    ...form.field(name),
    maxLength: realityLimits.prose,
    rows: 2,
  });
  // Both fields hold one text with an item on each line, not an array. The spread limits allow 20
  // items of 140 characters, as `hasRefusedField` does. The label can be hidden because the
  // surrounding card already has a visible heading.
  const lines = (name: 'hiring_stages' | 'benefits') => ({
    ...form.field(name),
    hideLabel: true,
    rows: 4,
    ...realityLimits.list,
  });
  // A chip only adds: `withSentence` returns the text unchanged if the sentence is already in it,
  // so a second click does not remove or repeat it. Taking a sentence out is done by hand in the
  // text area above the chips.
  const suggestions = (name: keyof typeof realitySuggestions) => (
    <SuggestionChips
      suggestions={realitySuggestions[name]}
      value={values[name]}
      onAdd={(sentence) => change({ [name]: withSentence(values[name], sentence) })}
    />
  );
  // The agreement block splits the form into two fieldsets, since inside a disabled one its
  // controls would be disabled too. React leaves out `data-missing` when it is undefined but
  // writes it for an empty string, so the attribute's presence is the mark. The pay field is fixed
  // text outside the form state, so nothing here changes `compensation_transparency`. A
  // commitment's patch spreads the current record first: the patch carries `candidate_commitments`
  // as a whole, and the other five ticks would be missing from it otherwise.
  return (
    <>
      <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-5">
        <EditorSectionCard
          title="Chi può vedere la scheda"
          description="Scegli a chi mostrare queste informazioni."
        >
          <Segmented
            label="Chi può vedere la scheda"
            items={realityAudiences}
            value={values.visibility}
            onValueChange={(visibility) => change({ visibility })}
            className="*:px-1"
          />
        </EditorSectionCard>
        {toggles('work_modes', 'Dove si lavora', 'Seleziona solo modalità realmente disponibili.')}
        {toggles(
          'contract_types',
          'Tipi di contratto o collaborazione',
          'Indica le formule usate davvero.',
        )}
      </fieldset>
      {ccnlContent && (
        <div
          className="border-y border-line py-4"
          data-missing={missing.agreement === undefined ? undefined : ''}
        >
          {ccnlContent}
          <MissingLine>{missing.agreement}</MissingLine>
        </div>
      )}
      <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-5">
        {toggles(
          'schedule_models',
          'Orari e turni',
          'Seleziona gli orari che possono essere richiesti.',
        )}
        <EditorSectionCard
          title="Come funziona la selezione"
          description="Scrivi una fase per riga. Puoi usare virgole, spazi e nuove righe."
        >
          <LinesField
            label="Fasi della selezione"
            placeholder={'Candidatura\nPrimo colloquio\nProva pratica\nRisposta finale'}
            {...lines('hiring_stages')}
          />
          <AmountField
            label="Entro quanti giorni rispondete?"
            hint="Inserisci un obiettivo realistico."
            {...realityLimits.days}
            placeholder="Giorni"
            {...form.field('response_target_days')}
          />
          <Field
            label="Compenso negli annunci"
            hint="Regola obbligatoria di Quillorant: ogni annuncio mostra importo o fascia e periodo."
            icon={PrivateIcon}
            value="Sempre visibile"
            disabled
          />
          {toggles(
            'interview_formats',
            'Come si svolgono i colloqui',
            'Puoi selezionare più modalità.',
          )}
        </EditorSectionCard>
        <EditorSectionCard
          title="Flessibilità, lavoro da remoto e straordinari"
          description="Ogni campo descrive una condizione diversa."
        >
          <TextArea
            label="Flessibilità degli orari"
            hint="Spiega entrata, uscita e necessità personali."
            placeholder="Esempio: entrata flessibile tra le 8:00 e le 9:30."
            {...prose('flexibility_policy')}
          />
          <TextArea
            label="Regole per il lavoro da remoto"
            hint="Indica giorni da remoto e presenza richiesta."
            placeholder="Esempio: fino a 2 giorni da remoto ogni settimana."
            {...prose('remote_policy')}
          />
          <Select
            label="Come gestite gli straordinari"
            hint="Scegli la regola più comune."
            {...form.field('overtime_policy')}
          >
            <Options labels={realityOptions.overtime_policy} />
          </Select>
          <TextArea
            label="Altri dettagli sugli straordinari"
            hint="Facoltativo."
            placeholder="Frequenza, preavviso o differenze tra ruoli."
            {...prose('overtime_details')}
          />
        </EditorSectionCard>
        {toggles(
          'work_values',
          'Valori che guidano il lavoro',
          'Seleziona solo principi applicati davvero.',
        )}
        {toggles(
          'growth_support',
          'Come aiutate le persone a crescere',
          'Seleziona opportunità realmente disponibili.',
        )}
        <EditorSectionCard
          title="Benefici offerti"
          description="Scrivi un beneficio per riga. Puoi usare virgole, spazi e nuove righe."
        >
          <LinesField
            label="Benefici offerti"
            placeholder={'Buoni pasto\nAssicurazione sanitaria\nBudget per la formazione'}
            {...lines('benefits')}
          />
        </EditorSectionCard>
        <EditorSectionCard
          title="Impegni verso chi si candida"
          description="Seleziona solo promesse già rispettate."
        >
          <div className="-my-2">
            {commitmentKeys.map((key) => (
              <Check
                key={key}
                label={candidateCommitments[key][0]}
                hint={candidateCommitments[key][1]}
                checked={values.candidate_commitments[key]}
                onCheckedChange={(isTaken) =>
                  change({
                    candidate_commitments: { ...values.candidate_commitments, [key]: isTaken },
                  })
                }
              />
            ))}
          </div>
        </EditorSectionCard>
        <EditorSectionCard
          title="Accessibilità e inclusione"
          description="Tocca i suggerimenti utili e personalizza il testo."
        >
          <TextArea
            label="Supporto per l'accessibilità"
            hint="Come può una persona chiedere un adattamento?"
            placeholder="Come chiedere supporto e cosa può essere adattato."
            {...prose('accessibility_commitment')}
          />
          {suggestions('accessibility_commitment')}
          <TextArea
            label="Come rendete il lavoro inclusivo"
            hint="Indica azioni concrete."
            placeholder="Regole e azioni applicate davvero."
            {...prose('inclusion_commitment')}
          />
          {suggestions('inclusion_commitment')}
        </EditorSectionCard>
        <EditorSectionCard
          title="Informazioni finali"
          description="Aggiungi solo ciò che serve per evitare dubbi."
        >
          <TextArea
            label="Informazioni finali"
            hideLabel
            placeholder="Differenze tra sedi, ruoli o reparti."
            {...prose('reality_note')}
          />
        </EditorSectionCard>
      </fieldset>
    </>
  );
}
