import { type FormEvent, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { type NewsCategory, newsCategories } from '../adapter/replies.records.ts';
import { type NewsDraft, newsLabelOf } from './news.records.ts';

interface NewsPublishFormProps {
  disabled: boolean;
  onPublish(article: NewsDraft): void;
}

export function NewsPublishForm({ disabled, onPublish }: NewsPublishFormProps) {
  const [summary, setSummary] = useState('');
  const [isDateWrong, setIsDateWrong] = useState(false);

  function submit(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    const fields = Object.fromEntries(new FormData(event.currentTarget)) as Record<string, string>;
    // The field gives a local time without a zone.
    const date = new Date(fields.published_date!);
    const isWrong = Number.isNaN(date.getTime());
    setIsDateWrong(isWrong);
    if (isWrong) return;
    onPublish({
      title: fields.title!.trim(),
      url: fields.url!.trim(),
      source: fields.source!.trim(),
      summary: summary.trim(),
      category: fields.category as NewsCategory,
      published_date: date.toISOString(),
      rights_confirmed: 'rights' in fields,
    });
  }

  return (
    <Card>
      <form onSubmit={submit}>
        <fieldset disabled={disabled} className="flex flex-col gap-4">
          <SectionHeading text="Inserisci solo notizie reali. Scrivi un breve riassunto tuo o che hai il diritto di pubblicare.">
            Pubblica una notizia
          </SectionHeading>
          <Field label="Titolo" name="title" required maxLength={200} />
          <Field
            label="Link HTTPS alla fonte"
            name="url"
            type="url"
            inputMode="url"
            required
            maxLength={2048}
            pattern="https://.+"
            placeholder="https://"
          />
          <Field label="Nome della fonte" name="source" required maxLength={160} />
          <Field
            label="Data e ora della notizia"
            name="published_date"
            type="datetime-local"
            required
            error={isDateWrong && 'Controlla la data della notizia.'}
          />
          <TextArea
            label="Riassunto"
            required
            maxLength={600}
            counter
            value={summary}
            onChange={(event) => setSummary(event.target.value)}
          />
          <Select label="Argomento" name="category">
            {newsCategories.map((category) => (
              <option key={category} value={category}>
                {newsLabelOf(category)}
              </option>
            ))}
          </Select>
          <Check
            name="rights"
            required
            label="Confermo la fonte e il diritto di pubblicare titolo e riassunto."
          />
          <Button type="submit" variant="filled">
            Pubblica per tutti gli utenti
          </Button>
        </fieldset>
      </form>
    </Card>
  );
}
