import LinearProgress from '@mui/material/LinearProgress';
import { useQuery } from '@tanstack/react-query';
import { formatDateTime } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../ui/frames/PullToRefresh.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { ListItemHeader, ListItemHeaderText } from '../ui/rows/textBlocks.tsx';
import { allMessages } from './messageHistory.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    taskMessages: PageProps;
  }
}

/** The company's messages to the user, to read again. */
export default function TaskMessagesPage(_: PageTable['taskMessages']) {
  const { data: messages, refetch } = useQuery({ queryKey: ['taskMessages'], queryFn: allMessages });
  return (
    <PageFrame
      data-testid="task-messages"
      title={byKey('task_messages_history')}
      subtitle={byKey('task_messages_history_subtitle', messages?.length ?? 0)}
    >
      {!messages && <LinearProgress aria-label={byKey('loading')} />}
      {messages && (
        <PullToRefresh onRefresh={refetch}>
          {!messages.length && <p style={{ textAlign: 'center' }}>{byKey('no_saved_task_messages')}</p>}
          {messages.map(({ taskId, message, receivedAt }) => (
            <ListItem
              key={taskId}
              data-testid={`vamo-phone-user-task-message-${taskId}`}
              onClick={() => showInfo(message, { title: byKey('open_task_message') })}
              header={<ListItemHeader text={formatDateTime(receivedAt)} end={`#${taskId}`} />}
              body={<ListItemHeaderText text={message.trim()} maxLines={3} />}
            />
          ))}
        </PullToRefresh>
      )}
    </PageFrame>
  );
}
