/*
 * Collects a news article from the editorial team and hands it on as a draft ready to send. The
 * typed values live in a kept form under `formKey`, and the browser's own field rules cover
 * required fields, lengths and the form of the link. On submit the date is checked and converted
 * and the texts are trimmed; sending is left to `onPublish`.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { newsCategories } from '../adapter/replies.records.ts';
import { type NewsDraft, newsLabelOf } from './news.records.ts';

interface NewsPublishFormProps {
  formKey: string;
  busy: boolean;
  onPublish(article: NewsDraft): void;
}

/**
 * The first category is chosen from the start, so the select is never empty. The rights start
 * unconfirmed and have to be ticked for each article, as that box is required.
 */
const blank: NewsDraft = {
  title: '',
  url: '',
  source: '',
  summary: '',
  category: newsCategories[0],
  published_date: '',
  rights_confirmed: false,
};

export function NewsPublishForm({ formKey, busy, onPublish }: NewsPublishFormProps) {
  const form = useKeptForm(formKey, blank);
  // Apart from the kept values, since it describes the last attempt to submit and not what was
  // typed.
  const [isDateWrong, setIsDateWrong] = useState(false);

  // Reading the text as local time gives the moment the editor meant: 10:00 typed two hours ahead
  // of UTC is sent as 08:00 UTC.
  function submit(typed: NewsDraft): void {
    // The field gives a local time without a zone.
    const date = new Date(typed.published_date);
    // This has to come before `toISOString`, which throws on an invalid date.
    const isWrong = Number.isNaN(date.getTime());
    // Set on every attempt, so a corrected date also clears the earlier error.
    setIsDateWrong(isWrong);
    if (isWrong) return;
    // Only the copy that is handed on is trimmed; the fields keep what was typed, should the
    // publication be refused.
    onPublish({
      ...typed,
      title: typed.title.trim(),
      url: typed.url.trim(),
      source: typed.source.trim(),
      summary: typed.summary.trim(),
      published_date: date.toISOString(),
    });
  }

  return (
    <Card>
      <KeptForm form={form} busy={busy} onSubmit={submit}>
        <SectionHeading text="Inserisci solo notizie reali. Scrivi un breve riassunto tuo o che hai il diritto di pubblicare.">
          Pubblica una notizia
        </SectionHeading>
        <Field label="Titolo" {...form.field('title')} required maxLength={200} />
        <Field
          label="Link HTTPS alla fonte"
          {...form.field('url')}
          type="url"
          inputMode="url"
          required
          maxLength={2048}
          // The backend takes only hosts with a dot.
          pattern="https:\/\/[^\/?#@]+\.[^\/?#@]+([\/?#].*)?"
          placeholder="https://"
        />
        <Field label="Nome della fonte" {...form.field('source')} required maxLength={160} />
        <Field
          label="Data e ora della notizia"
          {...form.field('published_date')}
          type="datetime-local"
          required
          error={isDateWrong && 'Controlla la data della notizia.'}
        />
        <TextArea label="Riassunto" {...form.field('summary')} required maxLength={600} counter />
        <Select label="Argomento" {...form.field('category')}>
          {newsCategories.map((category) => (
            <option key={category} value={category}>
              {newsLabelOf(category)}
            </option>
          ))}
        </Select>
        <Check
          {...form.check('rights_confirmed')}
          required
          label="Confermo la fonte e il diritto di pubblicare titolo e riassunto."
        />
        <Button type="submit" variant="filled">
          Pubblica per tutti gli utenti
        </Button>
      </KeptForm>
    </Card>
  );
}
