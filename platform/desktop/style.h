// The look of the whole system: colours, font, and how boxes, fields and buttons are drawn.
#pragma once
#include <QIcon>
#include <QPainter>
#include <QStyle>

namespace look {
inline const QColor Window{0xF3F4F6}, Surface{0xFFFFFF}, Line{0xDDE1E6}, FieldLine{0xBEC5CE}, FieldHover{0x8F9AA8};
inline const QColor Text{0x1B2430}, Quiet{0x566173}, Faint{0x8A94A3};
inline const QColor Accent{0x1F5FBF}, AccentDark{0x194E9E}, AccentPale{0xDCE8F8}, Dim{0xEDF2F9}, Chosen{0xB8D2F5},
    Title{0xECEEF2}, Stripe{0xF8F9FB};
inline const QColor Locked{0xEFF1F4}, Danger{0xB3261E}, Caution{0xB45F06};

enum TMark { Off, On, Half };

void Install();  // style, palette and font of the application
void Box(QPainter&, const QRect&, const QColor& line, const QColor& fill, double radius = 3);
void Field(QPainter&, const QRect&, QStyle::State, const QColor& fill);  // a frame that shows the focus from a distance
void Button(QPainter&, const QRect&, QStyle::State, bool main);
void Check(QPainter&, const QRect&, QStyle::State, TMark, bool round = false);
void Arrow(QPainter&, const QRect&, Qt::ArrowType, const QColor&);
void Lens(QPainter&, QPointF middle, const QColor&);  // here one can search
void Bar(QPainter&, const QRect& slider, bool active);
// A number with all its digits equally wide, so that amounts below each other can be compared. Answers where each
// letter begins and, last, where the text ends.
std::vector<double> Figures(const QFont&, const QString& text);
void DrawFigures(QPainter&, QPointF baseline, const QString& text, const std::vector<double>& places);
QIcon Icon(const QString& name);  // of the icon theme; empty for an unknown name
}
