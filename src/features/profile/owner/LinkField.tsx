import type { ComponentProps } from 'react';
import { readableAddress } from '#core/routing/readableAddress.ts';
import { type LinkOwner, linkAddress } from '#core/routing/writtenLinks.ts';
import { Field } from '#ui/forms/Field.tsx';

interface LinkFieldProps
  extends Omit<ComponentProps<typeof Field>, 'value' | 'onChange' | 'type' | 'fault'> {
  /** "website" or a network. */
  kind: string;
  of: LinkOwner;
  value: string;
  /** What is stored and was not touched bars no other change. */
  edited: boolean;
  onChange(event: { target: { value: string } }): void;
}

const shortAddress = (address: string) =>
  readableAddress(address).replace(/^https?:\/\/(?:www\.)?|\/$/g, '');

/** A site, or somebody's page in a network. Whoever leaves it sees the address that visitors will open. */
export function LinkField({ kind, of, edited, value, onChange, ...props }: LinkFieldProps) {
  const address = linkAddress(kind, value, of);
  // Under a network "studio.it" could be a name there, or a site.
  const isUnclear = edited && kind !== 'website' && /\.[^/]*\/?$/.test(address ?? '');
  const isWrong = edited && value.trim() !== '' && !address;
  const advice =
    kind === 'website'
      ? 'Scrivi un indirizzo completo, per esempio www.esempio.it'
      : 'Scrivi il nome del profilo o il suo indirizzo completo';
  return (
    <Field
      maxLength={2000}
      {...props}
      type="url"
      value={edited ? value : readableAddress(value)}
      hint={isUnclear && `Porta a ${shortAddress(address!)}`}
      fault={isWrong && advice}
      onChange={onChange}
      onBlur={() => edited && address && onChange({ target: { value: readableAddress(address) } })}
    />
  );
}
