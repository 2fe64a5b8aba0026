/*
 * Reads a company's website and social links out of loosely typed stored data. One reading gives
 * every field a string, empty where none is stored; the other builds on it and keeps only the
 * fields that yield an address, in the order of the field list.
 */
import { isRecord } from '#core/data/guards.ts';
import { linkAddress } from '#core/routing/writtenLinks.ts';

export const companySocialLinkFields = [
  { key: 'website', label: 'Sito web', placeholder: 'https://www.esempio.it' },
  { key: 'linkedin', label: 'LinkedIn', placeholder: 'URL LinkedIn' },
  { key: 'instagram', label: 'Instagram', placeholder: 'URL Instagram' },
  { key: 'facebook', label: 'Facebook', placeholder: 'URL Facebook' },
  { key: 'tiktok', label: 'TikTok', placeholder: 'URL TikTok' },
] as const;

export type SocialLinks = Record<(typeof companySocialLinkFields)[number]['key'], string>;

export interface LinkedCompany {
  id?: string;
  social_links?: unknown;
  website?: string | null;
}

/**
 * The cast holds because every key in the list gets an entry; Object.fromEntries by itself loses
 * the key names.
 */
export const mapSocialLinks = (linkOf: (key: keyof SocialLinks) => string) =>
  Object.fromEntries(companySocialLinkFields.map(({ key }) => [key, linkOf(key)])) as SocialLinks;

export function readCompanySocialLinks({ social_links, website }: LinkedCompany): SocialLinks {
  const stored = isRecord(social_links) ? social_links : {};
  const links = mapSocialLinks((key) => (typeof stored[key] === 'string' ? stored[key] : ''));
  // A website inside social_links wins, and the company's own field fills in when that one is
  // empty.
  return { ...links, website: links.website || (website ?? '') };
}

/** The links that make an address which is safe to open. */
export function usableSocialLinks(company: LinkedCompany) {
  const links = readCompanySocialLinks(company);
  return companySocialLinkFields.flatMap((field) => {
    const address = linkAddress(field.key, links[field.key], 'company');
    return address ? [{ ...field, address }] : [];
  });
}

export const hasCompanySocialLinks = (company: LinkedCompany) =>
  usableSocialLinks(company).length > 0;
