/*
 * Shows a chart's attachments as a wrapping row of thumbnails, each with its category and its
 * upload time in the event's time zone. Pressing a thumbnail puts its attachment into state, which
 * gives the viewer a source. Closing the viewer sets the state back to null.
 */
import { useState } from 'react';

import { CHART_ATTACHMENTS, type ChartAttachment } from '@/api/charts/attachments';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Picture } from '@/components/pictures/Picture';
import { PictureViewer } from '@/components/pictures/PictureViewer';
import { useChart } from '@/contexts/charts/ChartProvider';
import { formatTime24 } from '@/lib/time/time24';

import { attachmentLabel } from './attachmentCategories';

/**
 * Despite its name, `fileUrl` is used as a path within the attachments bucket. Thumbnail and
 * viewer share this function, so both address the same file.
 */
const sourceOf = ({ fileUrl }: ChartAttachment) => ({ bucket: CHART_ATTACHMENTS, path: fileUrl });

/** The photographs of a chart. */
export function AttachedFiles({ attachments }: { attachments: ChartAttachment[] }) {
  const { eventTimeZone } = useChart();
  // The whole attachment is kept rather than its path, since the viewer also needs the category
  // for its label.
  const [opened, setOpened] = useState<ChartAttachment | null>(null);
  return (
    <>
      <Row wrap align="start" gap="md" pad="md">
        {attachments.map((attachment) => (
          <Column key={attachment.id} gap="xs" style={{ width: 100 }}>
            <Picture
              source={sourceOf(attachment)}
              label={attachmentLabel(attachment.fileCategory)}
              height={96}
              ground="inputBackground"
              onPress={() => setOpened(attachment)}
            />
            <Text size="note" weight="medium">
              {attachmentLabel(attachment.fileCategory)}
            </Text>
            <Text size="caption" color="textQuiet">
              {formatTime24(attachment.uploadedAt, eventTimeZone)}
            </Text>
          </Column>
        ))}
      </Row>
      <PictureViewer
        source={opened && sourceOf(opened)}
        label={attachmentLabel(opened?.fileCategory ?? null)}
        isConfidential
        onClose={() => setOpened(null)}
      />
    </>
  );
}
