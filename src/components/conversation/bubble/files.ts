import type { ChatAttachment } from '@/api/chat/types';
import type { IconName } from '@/components/basics/Icon';

interface SortedFiles {
  pictures: ChatAttachment[];
  films: ChatAttachment[];
  others: ChatAttachment[];
}

export function sortFiles(attachments: ChatAttachment[]): SortedFiles {
  const sorted: SortedFiles = { pictures: [], films: [], others: [] };
  for (const attachment of attachments) {
    const type = attachment.mimeType || '';
    const kind = type.startsWith('image/') ? 'pictures' : type.startsWith('video/') ? 'films' : 'others';
    sorted[kind].push(attachment);
  }
  return sorted;
}

/** Such as "1.5 KB". Empty for a file whose size isn't known. */
export function formatFileSize(bytes: number | null | undefined): string {
  if (!bytes) return '';
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1_048_576) return `${(bytes / 1024).toFixed(1)} KB`;
  return `${(bytes / 1_048_576).toFixed(1)} MB`;
}

export function getFileIcon(mimeType: string | null | undefined): IconName {
  if (mimeType?.includes('pdf')) return 'document-text-outline';
  if (mimeType?.includes('word') || mimeType?.includes('document')) return 'document-outline';
  return mimeType?.includes('text') ? 'reader-outline' : 'document-outline';
}
