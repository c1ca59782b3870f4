/*
 * Counts lines by filling each paragraph word by word and starting a new line before the word that
 * would overflow.
 */
#include "platform/ui/layout/wrapped_text.h"
#include "platform/ui/layout/layout.h"

int WrappedLines(const QString& text, int width)
{
    width = std::max(width, 1);
    int lines = 0;
    for (const QString& paragraph : text.split('\n')) {
        QString line;
        for (const QString& word : paragraph.split(' ')) {
            if (!line.isEmpty() && TextWidth(line + word) > width) {
                // A single word wider than the line counts as several lines: 250 pixels in a width
                // of 100 make 1 + 249 / 100 = 3.
                lines += 1 + (TextWidth(line.trimmed()) - 1) / width;
                line.clear();
            }
            line += word + ' ';
        }
        lines += 1 + std::max(TextWidth(line.trimmed()) - 1, 0) / width;
    }
    return lines;
}
