import type { Acting } from '#core/identity/actingScope.ts';
import type {
  ItemDocuments,
  PortfolioItem,
} from '#features/worker-profile/page/profile.records.ts';
import {
  type DocumentSection,
  documentUrls,
} from '#features/worker-profile/sections/sections.records.ts';

/** A stored file: an asset, or the plain address that an older record holds. */
export interface MediaReference {
  id?: string | null;
  url?: string | null;
}

export interface MediaPolicy {
  maxBytes: number;
  imageTypes: readonly string[];
  documentTypes: readonly string[];
}

type Upload = Acting & { request_id: string };

/** What the worker's editor service and the company's media service have in common. */
export interface ProfileMediaService {
  getProfileMediaPolicy(): MediaPolicy;
  uploadProfileMedia(command: Upload & { file: Blob; purpose: string }): Promise<MediaReference>;
  resolveProfileMedia(
    command: Acting & MediaReference,
  ): Promise<{ url: unknown; mimeType?: unknown }>;
  discardProfileMedia(
    command: Upload & MediaReference,
  ): Promise<{ discarded?: boolean; referenced?: boolean; legacyRetention?: boolean }>;
}

/** By the field that holds a picture's address. */
export type ImageFields = Readonly<Record<string, { purpose: string; assetField: string }>>;

export const workerImageFields: ImageFields = {
  profile_image: { purpose: 'avatar', assetField: 'profile_image_asset_id' },
  cover_image: { purpose: 'cover', assetField: 'cover_image_asset_id' },
};

export const companyImageFields: ImageFields = {
  logo_url: { purpose: 'logo', assetField: 'logo_asset_id' },
  cover_image_url: { purpose: 'cover', assetField: 'cover_asset_id' },
};

export const documentPurposes: Readonly<Record<DocumentSection, string>> = {
  education: 'education_document',
  certifications: 'certification_document',
  portfolio_items: 'portfolio_document',
};

export const isImagePurpose = (purpose: string, fields: ImageFields) =>
  ['avatar', 'cover', 'portfolio_image'].includes(purpose) ||
  Object.values(fields).some((field) => field.purpose === purpose);

export const wrongTypeText = (isImage: boolean) =>
  isImage
    ? 'Scegli un’immagine JPEG, PNG o WebP.'
    : 'Scegli un PDF o un’immagine JPEG, PNG o WebP.';

/** Why a file cannot be chosen; null when it can. */
export function fileFault(file: unknown, policy: MediaPolicy, isImage: boolean): string | null {
  if (!(file instanceof Blob) || file.size === 0) return 'File non valido.';
  const types = isImage ? policy.imageTypes : policy.documentTypes;
  if (!types.includes(file.type)) return wrongTypeText(isImage);
  return file.size > policy.maxBytes ? 'Il file supera il limite di 10 MB.' : null;
}

export const documentAttachments = (item: ItemDocuments): MediaReference[] => [
  ...documentUrls(item).map((url) => ({ url })),
  ...(item.file_asset_ids ?? []).map((id) => ({ id })),
];

type Patch = Record<string, unknown>;

/** Every item that can hold files, with the list that it stands in. */
const itemsOf = (patch: Patch) =>
  (Object.keys(documentPurposes) as DocumentSection[]).flatMap((list) => {
    const items = Array.isArray(patch[list]) ? (patch[list] as PortfolioItem[]) : [];
    return items.map((item) => ({ list, item }));
  });

interface Files {
  isChosen(value: unknown): value is string;
  /** Uploads the file behind an address, unless it is stored already. */
  store(address: string, purpose: string): Promise<MediaReference>;
}

/** A copy of the patch in which stored references have taken the place of local addresses. */
export async function withStoredFiles<P extends object>(
  given: P,
  imageFields: ImageFields,
  { isChosen, store }: Files,
): Promise<P> {
  const patch = structuredClone(given) as Patch;
  for (const [field, { purpose, assetField }] of Object.entries(imageFields)) {
    const address = patch[field];
    if (!isChosen(address)) continue;
    const { id, url } = await store(address, purpose);
    Object.assign(patch, id ? { [assetField]: id, [field]: '' } : { [field]: url });
  }
  for (const { list, item } of itemsOf(patch)) {
    const ids = new Set(item.file_asset_ids);
    const urls: string[] = [];
    for (const address of documentUrls(item)) {
      const { id, url } = await store(address, documentPurposes[list]);
      if (id) ids.add(id);
      else urls.push(url!);
    }
    Object.assign(
      item,
      { file_url: '', file_urls: urls },
      ids.size && { file_asset_ids: [...ids] },
    );
    if (list === 'portfolio_items' && item.image_url) {
      const { id, url } = await store(item.image_url, 'portfolio_image');
      Object.assign(item, id ? { image_asset_id: id, image_url: '' } : { image_url: url });
    }
  }
  return patch as P;
}

/** The ids and addresses of all files that a patch uses. */
export function referencesOf(given: object, imageFields: ImageFields): Set<unknown> {
  const patch = given as Patch;
  return new Set([
    ...Object.entries(imageFields).flatMap(([field, { assetField }]) => [
      patch[assetField],
      patch[field],
    ]),
    ...itemsOf(patch).flatMap(({ item }) => [
      item.image_asset_id,
      item.image_url,
      ...documentAttachments(item).map(({ id, url }) => id ?? url),
    ]),
  ]);
}
