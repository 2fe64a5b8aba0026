/*
 * Lays out the preferences for contract work, with every control bound to the one form passed in,
 * so the section keeps no state of its own. The work modes held in that form decide the layout:
 * when they are remote only, place, distance and travel give way to a note. The pair of hours is
 * checked across its two fields, each one naming its own missing half.
 */
import {
  isRemoteOnly,
  shiftLabels,
  workDayLabels,
} from '#features/worker-profile/hero/offers.records.ts';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  ChipGroup,
  Intro,
  Options,
  type SectionProps,
  SettingSwitch,
  SuffixInput,
} from './controls.tsx';
import { salaryPeriods } from './formValues.records.ts';
import { EngagementChips } from './workSections.tsx';

/**
 * The salary unit follows the period: `annual` shows € RAL and any other value €/mese. Only the
 * label changes. Nothing here converts the amount, so 30000 typed as yearly pay still reads 30000
 * after a switch to monthly.
 */
export function ContractSection({ form }: SectionProps) {
  const { values } = form;
  // Each hour is needed to judge the other. With 09:00 and no end, the fault appears on the second
  // field; with both empty or both filled there is none.
  const { preferred_time_from: from, preferred_time_to: to } = values;
  // Hiding the controls leaves their values in the form, so they return when the modes change
  // back. The save applies the same test in `preferencesOf`, which then sends an empty place, a
  // distance of 0 and no travel.
  const isRemote = isRemoteOnly(values.work_modes);
  return (
    <>
      <Intro title="Preferenze lavori a contratto e collaborazioni professionali">
        Stato, rapporto, modalità, retribuzione e preferenze orarie in un solo punto.
      </Intro>
      <div className="divide-y divide-line">
        <SettingSwitch
          form={form}
          name="available_contract"
          label="Aperto a collaborazioni"
          hint="Accetta proposte continuative, freelance o a progetto"
        />
        <SettingSwitch
          form={form}
          name="available_for_opportunities"
          label="Valuta nuove opportunità"
          hint="Consenti alle aziende di proporti contratti e ruoli professionali"
        />
      </div>
      <EngagementChips form={form} />
      {isRemote ? (
        <Note title="Collaborazione solo da remoto">
          Città, distanza massima e disponibilità agli spostamenti non sono necessarie.
        </Note>
      ) : (
        <div className="grid gap-x-3 gap-y-4 sm:grid-cols-2">
          <Field
            label="Città o zona preferita"
            placeholder="Es. Milano, Lombardia"
            maxLength={200}
            {...form.field('preferred_location')}
          />
          <SuffixInput label="Distanza massima" unit="km" {...form.field('max_distance_km')} />
        </div>
      )}
      <div className="grid gap-x-3 gap-y-4 sm:grid-cols-2">
        <SuffixInput
          label="Retribuzione desiderata"
          unit={values.preferred_salary_period === 'annual' ? '€ RAL' : '€/mese'}
          {...form.field('preferred_salary_amount')}
        />
        <Select label="Periodo" {...form.field('preferred_salary_period')}>
          <Options of={salaryPeriods} />
        </Select>
      </div>
      <ChipGroup
        form={form}
        name="preferred_work_days"
        label="Giorni preferiti"
        options={workDayLabels}
      />
      <fieldset className="grid min-w-0 grid-cols-2 gap-3">
        <legend className="mb-2 text-sm font-semibold">Fascia oraria preferita</legend>
        {/* One hour alone could not be saved. */}
        <Field
          type="time"
          label="Da"
          fault={to && !from && 'Manca l’ora di inizio'}
          {...form.field('preferred_time_from')}
        />
        <Field
          type="time"
          label="A"
          fault={from && !to && 'Manca l’ora di fine'}
          {...form.field('preferred_time_to')}
        />
      </fieldset>
      <ChipGroup
        form={form}
        name="preferred_shifts"
        label="Disponibilità su turni"
        options={shiftLabels}
      />
      {!isRemote && (
        <SettingSwitch
          form={form}
          name="willing_to_travel"
          label="Disponibile a spostarmi"
          hint="Considera opportunità che richiedono trasferte"
        />
      )}
    </>
  );
}
